import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { S } from "../../core/store";
import { keepPlace } from "../../ui/paper";
import { documentView } from "./document/view";
import { wireDocument } from "./document/wire";
import { ctCastNew } from "./performer";
import { startView } from "./start/view";
import { wireStart } from "./start/wire";
import { openContract } from "./state";
import "./contracts.css";

VIEWS.contract = () => {
  const contract = openContract();
  return contract ? documentView(contract) : startView();
};
WIRE.contract = (view, signal) => {
  const contract = openContract();
  keepPlace("contract", view, contract?.id, signal);
  if (contract) wireDocument(view, contract.id, signal);
  else {
    S.contract = undefined;
    wireStart(view, signal);
  }
};

fillHooks({ ctCastNew });
