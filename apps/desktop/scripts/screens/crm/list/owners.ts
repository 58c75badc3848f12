import type { Brand } from "../../../../../../contracts";
import { GONE, personShown } from "../../../core/people";
import { DB, find, S } from "../../../core/store";

/** Stands for everybody who has left: their advertisers wait for somebody else. */
const LEFT = "left";
const hasNobody = ({ owner }: Brand): boolean => !!owner && !find("staff", owner);
const isAnyLeft = (): boolean => DB.crm.some(hasNobody);

/** Whose advertisers are listed: one person's, those of colleagues who have left, or "all". */
export const ownerShown = (): string => (S.crmOwner === LEFT && isAnyLeft() ? LEFT : personShown(S.crmOwner));

export const isOf =
  (owner: string) =>
  (brand: Brand): boolean =>
    owner === "all" || (owner === LEFT ? hasNobody(brand) : brand.owner === owner);

export const ownerChoices = (): { value: string; label: string }[] => [
  { value: "all", label: "담당자 전체" },
  ...DB.staff.map(({ id, name }) => ({ value: id, label: name })),
  ...(isAnyLeft() ? [{ value: LEFT, label: GONE }] : []),
];
