/*
 * Embeds the web fonts that the canvas has loaded into exported pictures, so that rendering them needs no connection.
 * An SVG that is shown as an image could not load fonts at all.
 */
import { ignored } from "@shared/errors/ignored";
import { encodeBase64 } from "@shared/values/base64";

const TIMEOUT_MS = 3000;
const FONT_FILE = /url\("([^"]*)"\)/;
/** Matches the values of font properties, and those of the tokens that they may refer to. */
const FONT_VALUES = /(?:font-family|--[\w\u0080-\uffff-]+)[=:][^>]*/g;
const ALL_CHARACTERS = "U+0-10FFFF";

/** Adds the fonts of an HTML page or SVG document as a `style` element. A font that cannot be read is left out. */
export async function withEmbeddedFonts(markup: string): Promise<string> {
  const families = (markup.match(FONT_VALUES) ?? []).join("").toLowerCase();
  const links = document.querySelectorAll<HTMLLinkElement>("link[data-design-font]");
  const used = Array.from(links).filter(({ dataset }) => families.includes(dataset.designFont ?? ""));
  const rules = await Promise.all(
    used.map(({ href }) => embedLoadedFaces(href).catch(ignored("the fallback font is shown", []))),
  );
  const css = [...new Set(rules.flat())].join("\n");
  return css ? markup.replace(/(?<=^<svg[^>]*>)|(?=<style>)/, `<style>${css}</style>\n`) : markup;
}

async function embedLoadedFaces(stylesheet: string): Promise<string[]> {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(await (await loadCached(stylesheet)).text());
  const faces = Array.from(sheet.cssRules).filter((rule) => rule instanceof CSSFontFaceRule && isLoaded(rule));
  return Promise.all(
    faces.map(async ({ cssText }) => {
      const file = await loadCached(new URL(FONT_FILE.exec(cssText)?.[1] ?? "", stylesheet).href);
      const data = encodeBase64(new Uint8Array(await file.arrayBuffer()));
      return cssText.replace(FONT_FILE, `url("data:font/woff2;base64,${data}")`);
    }),
  );
}

/** Whether the canvas uses this face. Most faces hold the characters of other scripts, and are never loaded. */
function isLoaded({ style }: CSSFontFaceRule): boolean {
  const descriptor = (name: string) => style.getPropertyValue(name);
  return Array.from(document.fonts).some(
    (face) =>
      face.status === "loaded" &&
      face.family.replaceAll('"', "") === descriptor("font-family").replaceAll('"', "") &&
      face.weight === descriptor("font-weight") &&
      face.style === descriptor("font-style") &&
      face.unicodeRange === (descriptor("unicode-range") || ALL_CHARACTERS),
  );
}

/** Loads a file of the font service, which the browser has usually cached. */
async function loadCached(url: string): Promise<Response> {
  const response = await fetch(url, { cache: "force-cache", signal: AbortSignal.timeout(TIMEOUT_MS) });
  if (!response.ok) throw new Error(`The font service responded with ${response.status}`);
  return response;
}
