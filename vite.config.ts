import { readdirSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { defineConfig, type Plugin } from "vite";
import { deckAssets } from "./apps/desktop/introduction/build";
import { DESIGN_NAMES, mailDesign } from "./apps/desktop/mail-designs/build";
import { salesPlan } from "./apps/desktop/sales-plan/build";

const FONT_DIR = join(dirname(fileURLToPath(import.meta.url)), "node_modules/pretendard/dist/web/variable");
const FONT_SHEET = "pretendardvariable-dynamic-subset.css";
const GLYPHS = "woff2-dynamic-subset";

/** The page's font, straight from its package: /fonts/pretendard.css and the pieces that sheet names. */
function fonts(): Plugin {
  const types = { css: "text/css", woff2: "font/woff2" };
  const find = (path: string) => {
    if (path === "pretendard.css") return { type: types.css, file: join(FONT_DIR, FONT_SHEET) };
    const piece = /^woff2-dynamic-subset\/([\w.]+\.woff2)$/.exec(path)?.[1];
    return piece ? { type: types.woff2, file: join(FONT_DIR, GLYPHS, piece) } : undefined;
  };
  return {
    name: "fonts",
    configureServer(server) {
      server.middlewares.use("/fonts", (request, response, next) => {
        const found = find((request.url ?? "").replace(/^\/|\?.*$/g, ""));
        if (!found) return next();
        response.setHeader("Content-Type", found.type);
        response.setHeader("Cache-Control", "max-age=86400");
        response.end(readFileSync(found.file));
      });
    },
    generateBundle() {
      const copy = (fileName: string, file: string) =>
        this.emitFile({ type: "asset", fileName: `fonts/${fileName}`, source: readFileSync(file) });
      copy("pretendard.css", join(FONT_DIR, FONT_SHEET));
      for (const piece of readdirSync(join(FONT_DIR, GLYPHS)))
        copy(`${GLYPHS}/${piece}`, join(FONT_DIR, GLYPHS, piece));
    },
  };
}

/** What advertisers open, made of the files beside the page. */
const MATERIALS = {
  "assets/sales-plan": { from: "apps/desktop/sales-plan", type: "text/html", make: salesPlan },
  "assets/deck/deck-assets.js": {
    from: "apps/desktop/introduction",
    type: "text/javascript",
    make: deckAssets,
  },
  ...Object.fromEntries(
    DESIGN_NAMES.map((name) => [
      `assets/mail-${name}.html`,
      { from: "apps/desktop/mail-designs", type: "text/html", make: () => mailDesign(name) },
    ]),
  ),
};

function materials(): Plugin {
  const made = new Map<string, Promise<string>>();
  return {
    name: "materials",
    configureServer({ middlewares, watcher }) {
      watcher.on("all", (_, file) => {
        for (const [address, { from }] of Object.entries(MATERIALS))
          if (file.includes(from)) made.delete(address);
      });
      for (const [address, { type, make }] of Object.entries(MATERIALS))
        middlewares.use(`/${address}`, async (_, response, next) => {
          const text = made.get(address) ?? make();
          made.set(address, text);
          try {
            response.setHeader("Content-Type", `${type}; charset=utf-8`);
            response.end(await text);
          } catch (error) {
            made.delete(address);
            next(error);
          }
        });
    },
    async generateBundle() {
      for (const [fileName, { make }] of Object.entries(MATERIALS))
        this.emitFile({ type: "asset", fileName, source: await make() });
    },
  };
}

export default defineConfig({
  root: "apps/desktop",
  publicDir: "public",
  // A file that is not there is missing here too, as in the window: no page comes in its place.
  appType: "mpa",
  plugins: [fonts(), materials()],
  // The style sheets stand in the public folder: served and copied one by one, in their order.
  build: {
    outDir: "../../dist",
    emptyOutDir: true,
    target: "chrome120",
    // Some sheets leave the house in pages, which older telephones open too.
    cssTarget: ["chrome105", "safari15.4"],
    chunkSizeWarningLimit: 3000,
  },
  // Tests, pictures and the page at work may run at the same time: nothing here claims a port.
  server: { strictPort: false, fs: { allow: ["../.."] } },
});
