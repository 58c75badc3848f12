/** What staff reach from every screen. Each registers itself. */
import "./bell";
import "./briefing-sheet";
import "./doc-guard";
import "./export";
import "./focus-timer";
import "./header";
import "./notify";
import "./palette";
import "./settings";
