import { ASSET_PATTERN } from "@shared/design/folder-layout";
import { ignored } from "@shared/errors/ignored";

/** Loads an `assets/…` source of a design as a data URL. */
export type AssetReader = (source: string) => Promise<string>;

/** Matches tags and style elements, the only places that can contain a reference: elsewhere "<" is escaped. */
const MARKUP = /<style>[\s\S]*?<\/style>|<[a-z][^<>]*>/gi;
const REFERENCE = new RegExp(
  `(\\s(?:src|href|xlink:href)="|url\\(\\s*(?:["']|&quot;|&#39;)?)(${ASSET_PATTERN})(?=["')\\s]|&quot;|&#39;)`,
  "gu",
);

/** Returns the distinct `assets/…` sources in HTML or SVG text. */
export function assetsIn(markup: string): readonly string[] {
  const references = Array.from(markup.matchAll(MARKUP), ([part]) => [...part.matchAll(REFERENCE)]).flat();
  return [...new Set(references.map(([, , source = ""]) => source))];
}

/**
 * Replaces references to a design's own images by data URLs. References that cannot be read, such as links to files
 * outside the folder, are left unchanged.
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
