/** Standard menus are the platform's own. */
type MenuEntry =
  | { role: "app" | "file" | "edit" | "window" }
  | { label: string; entries: readonly (MenuCommand | "separator")[] };

interface MenuCommand {
  label: string;
  does:
    | "reload"
    | "reload-without-cache"
    | "zoom-reset"
    | "zoom-in"
    | "zoom-out"
    | "full-screen"
    | "developer-tools";
}

export type Menu = readonly MenuEntry[];

/** A host without a menu bar of its own has these commands on its usual keys. */
export const buildMenu = (platform: string = process.platform): Menu => [
  ...(platform === "darwin" ? [{ role: "app" } as const] : []),
  { role: "file" },
  { role: "edit" },
  {
    label: "보기",
    entries: [
      { label: "새로고침", does: "reload" },
      { label: "강제 새로고침", does: "reload-without-cache" },
      "separator",
      { label: "기본 크기", does: "zoom-reset" },
      { label: "확대", does: "zoom-in" },
      { label: "축소", does: "zoom-out" },
      "separator",
      { label: "전체 화면", does: "full-screen" },
      { label: "개발자 도구", does: "developer-tools" },
    ],
  },
  { role: "window" },
];
