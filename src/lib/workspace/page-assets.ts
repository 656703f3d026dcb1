import { decodeUrlPart } from "@shared/links/decode-url-part";

/** A local stylesheet, script or image that a page references. */
export interface PageAsset {
  readonly kind: "style" | "script" | "image";
  /** The asset's absolute path in the workspace. */
  readonly path: string;
}

/** Asset contents by path: text, or a data URL for an image. */
export type LoadedAssets = ReadonlyMap<string, string>;

const MAX_ASSETS = 40;
const KINDS = ["style", "script", "image"] as const;

/**
 * The file names of each kind of asset. The page's scripts can read whatever is inlined. Without this check, a hostile
 * page could get any file of the bot's computer by referring to it as a script. An image's content is checked when it
 * loads.
 */
const FILE_NAMES = { style: /\.(?:css|less)$/i, script: /\.[cm]?[jt]sx?$/i, image: /./ };

/**
 * Matches link, img and script tags. Group 3 is the end tag of a script without content; only such scripts are inlined.
 */
const ASSET_TAG = /<(link|script|img)(?=[\s/])((?:"[^"]*"|'[^']*'|[^"'<>])*)>(\s*<\/script\s*>)?/gi;

/**
 * Matches an image in a style, such as `url("hero.png")`, but no function of a script, such as `imageUrl("hero.png")`.
 * Groups 1 to 3 are its address.
 */
const STYLE_IMAGE = /(?<![\w$.])url\(\s*(?:"([^"\r\n]{1,2048})"|'([^'\r\n]{1,2048})'|([^\s"'()]{1,2048}))\s*\)/g;
const IMAGE_NAME = /\.(?:png|jpe?g|gif|webp|avif|svg|bmp|ico)$/i;

/** Lists the page's local assets: first styles, then scripts, then images, so that the limit drops images first. */
export function collectPageAssets(page: string, pagePath: string): readonly PageAsset[] {
  const found = [...page.matchAll(ASSET_TAG)].flatMap((tag) => toPageAsset(tag, pagePath) ?? []);
  const ordered = KINDS.flatMap((kind) => found.filter((asset) => asset.kind === kind));
  return [...new Map(ordered.map((asset) => [`${asset.kind} ${asset.path}`, asset])).values()].slice(0, MAX_ASSETS);
}

/** Replaces references to the loaded assets with their content, which makes the page self-contained. */
export function inlinePageAssets(page: string, pagePath: string, loaded: LoadedAssets): string {
  return page.replace(ASSET_TAG, (...tag: string[]) => {
    const [whole = "", , attributes = "", scriptEnd] = tag;
    const asset = toPageAsset(tag, pagePath);
    const content = asset && loaded.get(asset.path);
    if (content === undefined || (asset?.kind === "script" && !scriptEnd)) return whole;
    const withSource = (address: string) => whole.replace(attributePattern("src"), () => ` src="${address}"`);
    if (asset?.kind === "image") return withSource(content);
    if (asset?.kind === "style") return `<style>\n${content.replace(/<\/(?=style)/gi, "<\\/")}\n</style>`;
    // `defer` has no effect on inline scripts, so use a data URL.
    if (/\sdefer\b/i.test(attributes)) return withSource(`data:text/javascript,${encodeURIComponent(content)}`);
    const otherAttributes = attributes.replace(attributePattern("src"), "");
    return `<script${otherAttributes}>\n${content.replace(/<\/(?=script)/gi, "<\\/")}\n</script>`;
  });
}

/** Lists the local images in the styles of a page or style sheet. */
export function collectStyleImages(text: string, filePath: string): readonly PageAsset[] {
  const paths = [...text.matchAll(STYLE_IMAGE)].flatMap((match) => styleImagePath(match, filePath) ?? []);
  return [...new Set(paths)].slice(0, MAX_ASSETS).map((path) => ({ kind: "image", path }));
}

/** Replaces the loaded images in the styles of a page or style sheet with their content. */
export function inlineStyleImages(text: string, filePath: string, loaded: LoadedAssets): string {
  return text.replace(STYLE_IMAGE, (...match: string[]) => {
    const content = loaded.get(styleImagePath(match, filePath) ?? "");
    // Without quotes, because the style can be in a quoted attribute.
    return content === undefined ? (match[0] ?? "") : `url(${content})`;
  });
}

function styleImagePath([, double, single, bare]: readonly string[], filePath: string): string | undefined {
  const path = resolvePageRef(double ?? single ?? bare ?? "", filePath);
  return path && IMAGE_NAME.test(path) ? path : undefined;
}

function toPageAsset([, name = "", attributes = ""]: readonly string[], pagePath: string): PageAsset | undefined {
  const tag = name.toLowerCase();
  if (tag === "link" && !/^stylesheet/i.test(readAttribute(attributes, "rel"))) return undefined;
  const kind = tag === "link" ? "style" : tag === "script" ? "script" : "image";
  const path = resolvePageRef(readAttribute(attributes, tag === "link" ? "href" : "src"), pagePath);
  return path && FILE_NAMES[kind].test(path) ? { kind, path } : undefined;
}

function readAttribute(attributes: string, name: string): string {
  const [, double, single, bare] = attributePattern(name).exec(attributes) ?? [];
  return double ?? single ?? bare ?? "";
}

function attributePattern(name: string): RegExp {
  return new RegExp(String.raw`\s${name}\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+))`, "i");
}

/** Resolves a URL in the page to a workspace path. Returns undefined for an external URL. */
export function resolvePageRef(reference: string, pagePath: string): string | undefined {
  const written = reference.trim().replace(/[?#].*$/s, "");
  if (!written || /^(?:[a-z][a-z\d+.-]*:|\/\/)/i.test(written)) return undefined;
  const path = decodeUrlPart(written) ?? written;
  const folder = pagePath.slice(0, pagePath.lastIndexOf("/") + 1);
  const segments: string[] = [];
  for (const segment of (path.startsWith("/") ? path : folder + path).split("/")) {
    if (segment === "..") segments.pop();
    else if (segment && segment !== ".") segments.push(segment);
  }
  return `/${segments.join("/")}`;
}
