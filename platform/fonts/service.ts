import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import type { FontService } from "@shared/design/fonts/stylesheets";
import { Hono } from "hono";
import { cors } from "hono/cors";
import type { Platform, Service } from "../platform";

/**
 * The host name of the font service. It is separate so that slow font requests do not use up the browser's connections
 * to the API.
 */
const FONTS_HOST = "fonts.localhost";

/** The `@fontsource` package of each family. */
const PACKAGES = new Map([
  ["Inter", "inter"],
  ["Lora", "lora"],
  ["Roboto Mono", "roboto-mono"],
  ["Caveat", "caveat"],
  ["Bebas Neue", "bebas-neue"],
]);

const FAMILY_SPEC = /^([^:]+)(?::wght@(\d00(?:;\d00)*)|:ital,wght@([01],\d00(?:;[01],\d00)*))?$/;
const PACKAGED_SOURCE = /src: url\(\.\/files\/([\w-]+\.woff2)\).*;/g;

/** A stand-in for the public web-font service, with five families. */
export function openFonts({ faults }: Pick<Platform, "faults">): Service {
  const app = new Hono().use(cors(), faults.middleware);
  app.get("/css2", async (context) => {
    const css = await createStylesheet(context.req.query("family") ?? "");
    if (css) return context.body(css, 200, { "content-type": "text/css; charset=utf-8" });
    return context.text("The local stand-in for the font service lacks this family, weight or style.", 400);
  });
  app.get("/files/:package/:file", async (context) => {
    const { package: name, file } = context.req.param();
    const isFontFile = [...PACKAGES.values()].includes(name) && /^[\w-]+\.woff2$/.test(file);
    const font = isFontFile && (await readPackageFile(name, `files/${file}`));
    if (!font) return context.notFound();
    return context.body(new Uint8Array(font), 200, { "content-type": "font/woff2", "cache-control": "max-age=86400" });
  });
  return { handlerForHost: (name) => (name === FONTS_HOST ? (request) => app.fetch(request) : undefined) };
}

/** Returns the font service configured by environment variables, or else this one. */
export function fontServiceSettings(port: number): FontService {
  const readVariable = (variable: string) => process.env[variable]?.trim().replace(/\/+$/, "");
  const fontStylesheetUrl = readVariable("ORVANE_FONT_STYLESHEET_URL") || `http://${FONTS_HOST}:${port}`;
  return { fontStylesheetUrl, fontFilesUrl: readVariable("ORVANE_FONT_FILES_URL") || fontStylesheetUrl };
}

/** Returns the style sheet for a family; undefined unless the family has every requested face. */
async function createStylesheet(spec: string): Promise<string | undefined> {
  const [, family = "", weights = "400", pairs] = FAMILY_SPEC.exec(spec) ?? [];
  const name = PACKAGES.get(family);
  if (!name) return undefined;
  const faces = (pairs ?? weights).split(";").map((face) => face.replace(/^0,/, "").replace(/^1,(\d+)/, "$1-italic"));
  const sheets = await Promise.all([...new Set(faces)].map((face) => readPackageFile(name, `${face}.css`)));
  if (sheets.includes(undefined)) return undefined;
  return sheets.join("\n").replace(PACKAGED_SOURCE, `src: url(/files/${name}/$1) format('woff2');`);
}

async function readPackageFile(name: string, path: string): Promise<Buffer | undefined> {
  try {
    return await readFile(createRequire(import.meta.url).resolve(`@fontsource/${name}/${path}`));
  } catch {
    return undefined; // The package does not contain this file.
  }
}
