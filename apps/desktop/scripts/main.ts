import "./ui/error-strip";
import "./ui/desktop-mode";
import { boot } from "./core/boot";
import { installFrame } from "./core/frame";
import { fillIcons } from "./ui/icons";
import "./screens/dash";

fillIcons(document);
installFrame();
await boot();
