import { boot } from "./core/boot";
import { installRender } from "./core/render";
import { fillIcons } from "./ui/icons";
import "./screens/dash";

fillIcons(document);
installRender();
await boot();
