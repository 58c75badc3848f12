import "./list/list.css";
import { VIEWS, WIRE } from "../../core/render";
import "./card";
import "./inquiries";
import { brandsView } from "./list/view";
import { wireBrands } from "./list/wire";

VIEWS.crm = brandsView;
WIRE.crm = wireBrands;
