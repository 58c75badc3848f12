import type { Staff } from "../../../../../contracts";
import { digitsOf } from "../../../../../contracts/written-numbers";
import { isReadable } from "../../../backend/commands-files";
import { $, $$, fill } from "../../base/dom";
import { pictureFrom } from "../../base/picture";
import { isPM, type Perm, PICKABLE_MENUS } from "../../core/access";
import { newStaff } from "../../core/people";
import { findOrTell, NO_RIGHT } from "../../core/records/missing";
import { lookAgain } from "../../core/records/read-again";
import { isIdTaken } from "../../core/records/taken-id";
import { ACCENTS, S } from "../../core/store";
import { typedSince } from "../../pieces/record-form";
import { chosenChips, wireOneChip } from "../../ui/fields/chips";
import { fieldText, onSubmit } from "../../ui/fields/form";
import { pickFiles } from "../../ui/fields/pick-files";
import { withButton } from "../../ui/fields/with-button";
import { wireActions } from "../../ui/hand/actions";
import { closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { wireMenuPicker } from "./menu-picker";
import {
  addressFault,
  deleteStaff,
  foldersFrom,
  leaveDaysFrom,
  numberFault,
  savePerson,
  signInAddress,
  WRONG_NUMBER,
} from "./person-save";
import { personView, pubTicks, staffFace, topFolders } from "./person-view";
import { comesBack } from "./returning";

const PHOTO_SIZE = 240;

async function choosePhoto(): Promise<string | undefined> {
  const [file] = await pickFiles({ accept: "image/*", one: true });
  if (!file) return undefined;
  if (!file.type.startsWith("image/")) {
    toast("이미지 파일만 올릴 수 있어요");
    return undefined;
  }
  const photo = await pictureFrom(file, PHOTO_SIZE, { square: true });
  if (!photo) toast((await isReadable(file)) ? "이미지를 읽지 못했어요" : "파일을 읽지 못했어요");
  return photo ?? undefined;
}

/** Photo and colour, which everybody sets for themselves. Nothing is stored before the dialog is saved. */
function wireLook(sheet: HTMLElement, { name, color, photo }: Staff): () => Pick<Staff, "color" | "photo"> {
  const look = { color, photo };
  const draw = (): void => {
    const typed = $<HTMLInputElement>("[name=name]", sheet)?.value ?? name;
    fill($("[data-face]", sheet), staffFace({ ...look, name: typed }));
    $("[data-a=no-photo]", sheet)?.toggleAttribute("hidden", !look.photo);
  };
  $("[name=name]", sheet)?.addEventListener("input", draw);
  wireActions(sheet, {
    async photo() {
      const chosen = await choosePhoto();
      if (!chosen) return;
      look.photo = chosen;
      draw();
      toast("사진을 골랐어요 · 저장을 눌러주세요");
    },
    "no-photo"() {
      look.photo = "";
      draw();
      toast("사진을 지웠어요 · 저장을 눌러주세요");
    },
    color(_, button) {
      look.color = button.dataset.color ?? look.color;
      for (const other of $$("[data-color]", sheet)) {
        other.classList.toggle("on", other === button);
        other.setAttribute("aria-pressed", String(other === button));
      }
      draw();
    },
  });
  return () => ({ ...look });
}

const ticked = (sheet: HTMLElement, group: "folder" | "pub"): string[] =>
  $$<HTMLInputElement>(`[data-${group}]`, sheet).flatMap((one) => (one.checked && one.dataset[group]) || []);

/** Role, menus, folders and what the person may publish. Gives them as they are stored. */
function wireRights(sheet: HTMLElement, before: Staff) {
  const menus = wireMenuPicker(sheet, before);
  let { perm } = before;
  const follow = (): void => {
    for (const part of $$("[data-not-pm]", sheet)) part.hidden = perm === "pm" || part.matches("[data-none]");
  };
  wireOneChip(sheet, "perm", (chosen) => {
    perm = chosen as Perm;
    menus.follow(perm);
    if (!before.pub) fill($("[data-pubs]", sheet), pubTicks({ perm, pub: null }));
    follow();
  });
  follow();
  return (): Pick<Staff, "perm" | "menus" | "menusFull" | "folders" | "pub"> => {
    const rights = { perm, menus: menus.menus(), menusFull: true };
    if (perm === "pm") return { ...rights, folders: null, pub: null };
    const kinds = ticked(sheet, "pub");
    const pub = {
      ...before.pub,
      company: kinds.includes("company"),
      proposal: kinds.includes("proposal"),
      lineup: kinds.includes("lineup"),
    };
    return { ...rights, folders: foldersFrom(ticked(sheet, "folder"), topFolders().length), pub };
  };
}

const somebodyNew = (): Staff =>
  newStaff({
    name: "",
    menus: PICKABLE_MENUS.filter((menu) => menu !== "contract"),
    color: ACCENTS[Math.floor(Math.random() * ACCENTS.length)]?.color ?? ACCENTS[0].color,
  });

/** The record of a person, or of somebody new. `given` stands in the fields already, and is saved with them. */
export function stModal(id?: string, given: Partial<Staff> = {}): void {
  if (!isPM() && id !== S.me) {
    toast(NO_RIGHT);
    return;
  }
  const found = id ? findOrTell("staff", id) : somebodyNew();
  if (!found) return;
  const before = structuredClone(found);
  const shown = { ...before, ...given };
  const sheet = openModal(personView(shown, !id), true);
  const look = wireLook(sheet, shown);
  if (!isPM()) {
    onSubmit(sheet, () => {
      closeModal();
      void savePerson(before, look(), false);
    });
    return;
  }

  wireOneChip(sheet, "emp");
  const rights = wireRights(sheet, shown);
  wireActions(sheet, {
    delete: (_, button) =>
      void withButton(button as HTMLButtonElement, async () => {
        if (await deleteStaff(before.id)) closeModal(sheet);
      }),
  });
  const refuse = (why: string, name?: string): void => {
    toast(why);
    if (name) $(`[name=${name}]`, sheet)?.focus();
  };
  const text = (name: string): string => fieldText(sheet, name);
  const read = (): Partial<Staff> => ({
    ...look(),
    ...rights(),
    name: text("name") || "무명",
    role: text("role"),
    dept: text("dept"),
    emp: chosenChips(sheet, "emp")[0] === "part" ? "part" : "full",
    joinDate: text("joinDate"),
    leaveAdj: leaveDaysFrom(text("leaveAdj")),
    workEmail: signInAddress(text("workEmail")),
  });
  const typed = typedSince(!id, read);
  const chosen = typedSince(false, read);
  onSubmit(sheet, async (field) => {
    const number = id ?? digitsOf(field("id"));
    const address = signInAddress(field("workEmail"));
    // Another PM may have registered the same person since: an address that two have lets neither in.
    if (address && address !== before.workEmail) await lookAgain({ staff: "all" });
    const wrongNumber = id ? undefined : numberFault(number);
    const wrongAddress = addressFault(address, number);
    const fields: Partial<Staff> = { ...given, ...typed(), id: number };
    if (wrongNumber) return refuse(wrongNumber, "id");
    if (wrongAddress) return refuse(wrongAddress, "workEmail");
    if (fields.folders?.length === 0)
      return refuse("폴더를 하나는 켜 주세요 — 파일함을 막으려면 메뉴에서 꺼 주세요");
    // Leave and private tasks still hang on the number of somebody who was deleted.
    if (!id && (await isIdTaken("staff", { ...before, ...fields }))) {
      if (!(await comesBack(number))) return refuse(WRONG_NUMBER, "id");
      closeModal(sheet);
      return stModal(number, chosen());
    }
    closeModal(sheet);
    void savePerson(before, fields, !id);
  });
}
