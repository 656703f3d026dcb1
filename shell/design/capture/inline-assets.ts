import { ASSET_PATTERN } from "@shared/design/folder-layout";
import { decodeEntities } from "@shared/design/html/entities";
import { ignored } from "@shared/errors/ignored";
import { escapeAttribute } from "@shared/values/escape-html";
import { pictureName } from "./picture-name";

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

/** Matches the URLs of the web pictures in an SVG document. */
const WEB_PICTURE = /(?<=\sxlink:href=")https:[^"]*/gi;

/**
 * Replaces the URLs of web pictures in an SVG document with data URLs, which `download` returns, because most programs
 * load no pictures from the web. Also returns the names of those that could not be downloaded; their URLs stay.
 */
export async function inlineWebPictures(
  svg: string,
  download: (url: string) => Promise<string>,
): Promise<{ readonly svg: string; readonly missing: readonly string[] }> {
  const addresses = [...new Set(svg.match(WEB_PICTURE))];
  const pictures = new Map(
    await Promise.all(
      addresses.map(async (address) => {
        const picture = await download(decodeEntities(address)).catch(ignored("the notice names it as missing"));
        // The server chooses the media type, which could otherwise add markup to the document.
        return [address, picture && escapeAttribute(picture)] as const;
      }),
    ),
  );
  return {
    svg: svg.replace(WEB_PICTURE, (address) => pictures.get(address) ?? address),
    missing: addresses.filter((address) => !pictures.get(address)).map(pictureName),
  };
}
