import "./contracts.css";
import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { S } from "../../core/store";
import { ctCastNew } from "./performer";
import { contractsView } from "./view";
import { wireContracts } from "./wire";

VIEWS.contract = contractsView;
WIRE.contract = wireContracts;

fillHooks({
  ctCastNew,
  ctClear() {
    S.ctTpl = S.ctPickQ = undefined;
  },
});
