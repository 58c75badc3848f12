import "./sketch.css";
import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { skGroup } from "./group-dialog";
import { sketchView } from "./view";
import { wireSketch } from "./wire";

VIEWS.sketch = sketchView;
WIRE.sketch = wireSketch;

fillHooks({ skGroup });
