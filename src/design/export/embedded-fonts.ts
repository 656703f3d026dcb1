/*
 * Embeds web fonts into exported pictures, so that rendering them needs no connection. An SVG that is shown as an image
 * could not load fonts at all.
 */
import { fontFamilies, isGoogleFont } from "@shared/design/fonts/catalog";
import { fontSpecs, googleFontsUrl } from "@shared/design/fonts/stylesheets";
import type { FontUse } from "@shared/design/fonts/usage";
import { ignored } from "@shared/errors/ignored";
import { encodeBase64 } from "@shared/values/base64";
import { unescapeAttribute } from "@shared/values/escape-html";
import { APP_CONFIG } from "@/lib/settings/app-config";

type FaceFilter = (face: CSSFontFaceRule) => boolean;

const TIMEOUT_MS = 3000;
const FONT_FILE = /url\("([^"]*)"\)/;
/** Matches the values of font properties, and those of the tokens that they may refer to. */
const FONT_VALUES = /(?:font-family|--[\w\u0080-\uffff-]+)[=:][^>]*/g;
const ALL_CHARACTERS = "U+0-10FFFF";
const CHARACTER_RANGE = /U\+([\da-f]+)(?:-([\da-f]+))?/gi;

/**
 * Adds the fonts of an HTML page or SVG document as a `style` element. A font that cannot be read is left out. An SVG
 * is opened on other computers, so it also gets the web fonts that the canvas has not loaded because they are
 * installed.
 */
export async function withEmbeddedFonts(markup: string): Promise<string> {
  const families = (markup.match(FONT_VALUES) ?? []).join("").toLowerCase();
  const links = Array.from(document.querySelectorAll<HTMLLinkElement>("link[data-design-font]"));
  const used = links.filter(({ dataset }) => families.includes(dataset.designFont ?? ""));
  const isLinked = ({ name }: FontUse) => links.some(({ dataset }) => dataset.designFont === name.toLowerCase());
  const isSvg = markup.startsWith("<svg") && APP_CONFIG.fontStylesheetUrl !== "";
  const installed = isSvg ? webFontsIn(markup).filter((use) => !isLinked(use)) : [];
  const rules = await Promise.all(
    [
      ...used.map(({ href }) => embedFaces(href, isLoaded)),
      ...installed.map((use) => embedFirst(fontSpecs(use), characterFilter(markup))),
    ].map((faces) => faces.catch(ignored("the fallback font is shown", []))),
  );
  const css = [...new Set(rules.flat())].join("\n");
  return css ? markup.replace(/(?<=^<svg[^>]*>)|(?=<style>)/, `<style>${css}</style>\n`) : markup;
}

/** Returns the fonts of the catalogue that an SVG uses. */
function webFontsIn(svg: string): FontUse[] {
  const markup = unescapeAttribute(svg);
  // Texts that SVG cannot lay out have a style instead of attributes.
  const valuesOf = (property: string) =>
    Array.from(markup.matchAll(new RegExp(`${property}[=:]\\s*"?([^";]*)`, "g")), ([, value = ""]) => value);
  const names = new Set(valuesOf("font-family").flatMap(fontFamilies));
  const weights = [400, ...valuesOf("font-weight").map(Number)];
  const italic = valuesOf("font-style").includes("italic");
  return [...names].filter(isGoogleFont).map((name) => ({ name, weights, italic }));
}

/** Embeds the faces of the first query that the font service accepts. */
async function embedFirst([spec = "", ...others]: readonly string[], isUsed: FaceFilter): Promise<string[]> {
  const faces = embedFaces(googleFontsUrl(APP_CONFIG, spec), isUsed);
  return others.length > 0 ? faces.catch(() => embedFirst(others, isUsed)) : faces;
}

async function embedFaces(stylesheet: string, isUsed: FaceFilter): Promise<string[]> {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(await (await loadCached(stylesheet)).text());
  const faces = Array.from(sheet.cssRules).filter((rule) => rule instanceof CSSFontFaceRule && isUsed(rule));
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

/** Returns a filter for the faces that have any character of the text. */
function characterFilter(text: string): FaceFilter {
  const characters = Array.from(new Set(text), (character) => character.codePointAt(0) ?? 0);
  return ({ style }) =>
    Array.from((style.getPropertyValue("unicode-range") || ALL_CHARACTERS).matchAll(CHARACTER_RANGE)).some(
      ([, first = "", last = first]) =>
        characters.some((code) => code >= Number.parseInt(first, 16) && code <= Number.parseInt(last, 16)),
    );
}

/** Loads a file of the font service, which the browser has usually cached. */
async function loadCached(url: string): Promise<Response> {
  const response = await fetch(url, { cache: "force-cache", signal: AbortSignal.timeout(TIMEOUT_MS) });
  if (!response.ok) throw new Error(`The font service responded with ${response.status}`);
  return response;
}
