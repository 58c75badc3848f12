import { pictureFrom } from "../../../base/picture";
import { beforeChange } from "../../../core/records/save";
import { find } from "../../../core/store";
import { pickFiles } from "../../../ui/fields/pick-files";
import { toast } from "../../../ui/layers/toast";
import { changePiece } from "./changes";

/** As wide as paper shows them: pictures live in the proposal itself. */
const WIDTH = 960;

/** Lets the person choose a picture for a place on the paper. */
export async function fillSlot(id: string, piece: string, at: number): Promise<void> {
  const [file] = await pickFiles({ accept: "image/*", one: true });
  if (!file) return;
  const reading = pictureFrom(file, WIDTH);
  void beforeChange(reading);
  const picture = await reading;
  if (!picture) return toast("이미지를 읽지 못했어요");
  if (!find("proposals", id)?.blocks.some((block) => block.id === piece))
    return toast("그 사이 빠진 콘텐츠라 이미지를 넣지 못했어요");
  await changePiece(id, piece, ({ shots }) => {
    shots[at] = picture;
  });
}
