import { $ } from "../../base/dom";
import { escapeTaken } from "../../ui/layers/escape";
import { modalOpen } from "../../ui/layers/sheet";

/** Something lies over the board, and the keys are meant for that. */
export const layerOpen = (): boolean => modalOpen() || escapeTaken() || !!$(".veil.on, .pop.on");
