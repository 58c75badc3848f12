import "./ui/error-strip";
import "./ui/desktop-mode";
import "./ui/double-click";
import "./facade";
import "./domain/company";
import "./domain/migrations";
import { boot } from "./core/boot";
import { installFrame } from "./core/frame";
import { installLock } from "./core/lock";
import { installRealtime } from "./core/realtime";
import { installSignIn } from "./core/sign-in";
import { installSyncState } from "./core/sync-state";
import { fillIcons } from "./ui/icons";
// Tools, panels and screens register themselves; whatever they offer is there before the start.
import "./tools";
import "./onboarding";
import "./screens/attendance";
import "./screens/crm";
import "./screens/dash";
import "./screens/tasks";

fillIcons(document);
installFrame();
installSyncState();
installRealtime();
installSignIn();
installLock();
await boot();
