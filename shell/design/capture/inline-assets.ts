import { ASSETS_DIR } from "@shared/design/folder-layout";
import { ignored } from "@shared/errors/ignored";

/** Reads an `assets/…` source of a design as a data URL. */
export type AssetReader = (source: string) => Promise<string>;

/** Tags and style elements: the only places where a reference can be. In texts and attributes, "<" is an entity. */
const MARKUP = /<style>[\s\S]*?<\/style>|<[a-z][^<>]*>/gi;
const REFERENCE = new RegExp(
  `(\\s(?:src|href|xlink:href)="|url\\(\\s*(?:["']|&quot;|&#39;)?)(${ASSETS_DIR}/[\\w.-]{1,120})(?=["')\\s]|&quot;|&#39;)`,
  "g",
);

/** The `assets/…` sources that an HTML or SVG text refers to, each once. */
export function assetsIn(markup: string): readonly string[] {
  const references = Array.from(markup.matchAll(MARKUP), ([part]) => [...part.matchAll(REFERENCE)]).flat();
  return [...new Set(references.map(([, , source = ""]) => source))];
}

/**
 * Makes a design's own images part of an HTML or SVG text. References to images that cannot be read, such as links out
 * of the folder, stay as they are.
 */
export async function inlineAssets(markup: string, readAsset: AssetReader): Promise<string> {
  const urls = new Map<string, string>();
  await Promise.all(
    assetsIn(markup).map(async (source) => {
      const url = await readAsset(source).catch(ignored("the image shows as missing"));
      if (url) urls.set(source, url);
    }),
  );
  if (urls.size === 0) return markup;
  return markup.replace(MARKUP, (part) =>
    part.replace(REFERENCE, (reference, start, source) => (urls.has(source) ? start + urls.get(source) : reference)),
  );
}
