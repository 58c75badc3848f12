/*
 * Turns icon names into SVG markup with the shapes of the lucide package. Two ways lead to the
 * same drawing: `icon` builds a whole `svg` for templates, and `fillIcons` completes elements that
 * already stand in a page. Both take the outer attributes from one frame and the inner shapes from
 * `drawing`, which builds them at first use and keeps them in a shared map. Names in templates are
 * checked by the compiler, names found in a page by `isIcon` at run time.
 */
import * as lucide from "lucide";
import { $$ } from "../../base/dom";
import { html, type Markup, raw } from "../../base/html";

/** The drawings to choose from, by the name that markup writes in `data-icon`. */
const ICONS = {
  "arrow-down": lucide.ArrowDown,
  "arrow-left": lucide.ArrowLeft,
  "arrow-right": lucide.ArrowRight,
  "arrow-up-right": lucide.ArrowUpRight,
  "badge-check": lucide.BadgeCheck,
  bell: lucide.Bell,
  "book-open-text": lucide.BookOpenText,
  calendar: lucide.Calendar,
  "calendar-clock": lucide.CalendarClock,
  clock: lucide.Clock,
  "calendar-range": lucide.CalendarRange,
  "chart-column": lucide.ChartColumn,
  "chart-gantt": lucide.ChartGantt,
  "chart-line": lucide.ChartLine,
  check: lucide.Check,
  "chevron-down": lucide.ChevronDown,
  "chevron-left": lucide.ChevronLeft,
  "chevron-right": lucide.ChevronRight,
  "chevron-up": lucide.ChevronUp,
  circle: lucide.Circle,
  clapperboard: lucide.Clapperboard,
  "clipboard-list": lucide.ClipboardList,
  coins: lucide.Coins,
  copy: lucide.Copy,
  database: lucide.Database,
  download: lucide.Download,
  ellipsis: lucide.Ellipsis,
  eraser: lucide.Eraser,
  "external-link": lucide.ExternalLink,
  eye: lucide.Eye,
  "eye-off": lucide.EyeOff,
  "file-text": lucide.FileText,
  folder: lucide.Folder,
  "folder-plus": lucide.FolderPlus,
  gift: lucide.Gift,
  "grip-vertical": lucide.GripVertical,
  house: lucide.House,
  image: lucide.Image,
  "image-plus": lucide.ImagePlus,
  kanban: lucide.Kanban,
  landmark: lucide.Landmark,
  "layout-grid": lucide.LayoutGrid,
  link: lucide.Link,
  list: lucide.List,
  lock: lucide.Lock,
  "log-out": lucide.LogOut,
  mail: lucide.Mail,
  "mail-plus": lucide.MailPlus,
  maximize: lucide.Maximize,
  menu: lucide.Menu,
  "message-circle": lucide.MessageCircle,
  "messages-square": lucide.MessagesSquare,
  minimize: lucide.Minimize,
  minus: lucide.Minus,
  moon: lucide.Moon,
  "notebook-pen": lucide.NotebookPen,
  paperclip: lucide.Paperclip,
  pause: lucide.Pause,
  "pen-tool": lucide.PenTool,
  pencil: lucide.Pencil,
  phone: lucide.Phone,
  pin: lucide.Pin,
  play: lucide.Play,
  plus: lucide.Plus,
  "refresh-cw": lucide.RefreshCw,
  "scroll-text": lucide.ScrollText,
  search: lucide.Search,
  send: lucide.Send,
  settings: lucide.Settings,
  "share-2": lucide.Share2,
  signature: lucide.Signature,
  "sliders-horizontal": lucide.SlidersHorizontal,
  sparkles: lucide.Sparkles,
  square: lucide.Square,
  "square-check": lucide.SquareCheck,
  star: lucide.Star,
  "sticky-note": lucide.StickyNote,
  sun: lucide.Sun,
  table: lucide.Table,
  timer: lucide.Timer,
  "trash-2": lucide.Trash2,
  "triangle-alert": lucide.TriangleAlert,
  tv: lucide.Tv,
  "undo-2": lucide.Undo2,
  upload: lucide.Upload,
  "user-check": lucide.UserCheck,
  "user-minus": lucide.UserMinus,
  users: lucide.Users,
  x: lucide.X,
} as const;

/**
 * Derived from the keys of the table, so removing an entry makes each typed use of that name fail
 * to compile; names in static markup are not covered by this.
 */
export type IconName = keyof typeof ICONS;

/** On the drawing itself, not in a style sheet, so that icons keep their look in documents that leave the page. */
const FRAME = {
  viewBox: "0 0 24 24",
  fill: "none",
  stroke: "currentColor",
  "stroke-linecap": "round",
  "stroke-linejoin": "round",
  "aria-hidden": "true",
};

/**
 * Each pair starts with its own space, so the result can follow a tag name directly: `{ x: 1, y: 2
 * }` gives ` x="1" y="2"`. Values go in unescaped, so pass only constants, never text from a
 * record.
 */
const attributes = (of: object): string =>
  Object.entries(of)
    .map(([key, value]) => ` ${key}="${value}"`)
    .join("");

const drawings = new Map<IconName, string>();

/** The lines of one icon. They come from the icon package alone, never from data. */
function drawing(name: IconName): string {
  const known = drawings.get(name);
  if (known !== undefined) return known;
  // An icon is a list of pairs of tag and attributes: `["path", { d: "M5 12h14" }]` becomes `<path
  // d="M5 12h14"/>`.
  const lines = ICONS[name].map(([tag, of]) => `<${tag}${attributes(of)}/>`).join("");
  drawings.set(name, lines);
  return lines;
}

/** An outline icon in the colour and size of its place. It says nothing by itself: name the button around it. */
export const icon = (name: IconName, look = ""): Markup =>
  html`<svg class="ic ${look}" ${raw(attributes(FRAME))}>${raw(drawing(name))}</svg>`;

/**
 * Looks at own keys only: with `in`, a name such as "toString" would pass, and `drawing` would
 * fail on it.
 */
const isIcon = (name: string | undefined): name is IconName =>
  name !== undefined && Object.hasOwn(ICONS, name);

/** Draws the icons that static markup only names: `<svg class="ic" data-icon="bell"></svg>`. */
export function fillIcons(root: ParentNode): void {
  for (const svg of $$<SVGSVGElement>("svg[data-icon]", root)) {
    const name = svg.dataset.icon;
    // An unknown name leaves the element empty. One with any child, even a space, counts as drawn,
    // so a second call on the same root changes nothing.
    if (!isIcon(name) || svg.firstChild) continue;
    for (const [key, value] of Object.entries(FRAME)) svg.setAttribute(key, value);
    // Set on an element that is itself SVG, so the browser parses the shapes as SVG, not as
    // unknown HTML tags.
    svg.innerHTML = drawing(name);
  }
}
