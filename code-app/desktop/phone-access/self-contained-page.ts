import { ignored } from "@shared/errors/ignored";
import { type DefaultTreeAdapterTypes, parse, serialize, defaultTreeAdapter as tree } from "parse5";

interface Resource {
  readonly bytes: Buffer;
  readonly mime: string;
}

/** Loads a resource of the page. If it resolves to undefined or rejects, the page is shown without the resource. */
export type LoadResource = (address: URL) => Promise<Resource | undefined>;

type Element = DefaultTreeAdapterTypes.Element;

/** Elements that are visible without text. A canvas is empty until a script draws on it. */
const VISIBLE_ELEMENTS = /^(?:img|svg|video|iframe|embed|object|input|button|select|textarea|meter|progress|hr)$/;
/** Elements whose text browsers don't show. */
const HIDDEN_TEXT = /^(?:script|style|noscript|canvas)$/;
const MAX_IMPORT_DEPTH = 3;
/**
 * The accepted media types of each kind of resource. The page's scripts can read everything that is inlined, whereas
 * browsers hide the content of images from other origins. Without this check, a page could read a project's secrets or
 * the data of another local server by referencing them as an image.
 */
const TYPES = { picture: /^image\//, style: /^text\/css$/, styleResource: /^image\/|font/, script: /javascript/ };
/**
 * Matches references in style sheets. No two adjacent parts of the pattern match the same characters; otherwise a few
 * spaces would cause minutes of backtracking.
 */
const STYLE_REFERENCE =
  /@import\s+(?:url\(\s*)?(["']?)([^\s"'();]+)\1\s*(?:\)\s*)?;|url\(\s*(?:"([^"]+)"|'([^']+)'|([^\s"'()]+))\s*\)/g;

/**
 * Inlines a page's styles, images and classic scripts. The phone shows the page in a sandbox that cannot load anything
 * from this computer.
 */
export async function selfContainedPage(html: string, address: URL, load: LoadResource): Promise<string> {
  const document = parse(html);
  const elements = elementsOf(document);
  const base = baseOf(elements, address);
  await Promise.all(elements.map((element) => inlineResources(element, base, load)));
  return serialize(document);
}

/** Whether `selfContainedPage` would return a blank page, because it does not inline module scripts. */
export function isBlankWithoutModules(html: string, address: URL): boolean {
  const elements = elementsOf(parse(html));
  const base = baseOf(elements, address);
  const body = elements.find(({ tagName }) => tagName === "body");
  return !(body && hasContent(body)) && elements.some((element) => isLocalModule(element, base, address));
}

function hasContent(node: DefaultTreeAdapterTypes.Node): boolean {
  if (tree.isTextNode(node)) return node.value.trim() !== "";
  if (!tree.isElementNode(node) || HIDDEN_TEXT.test(node.tagName)) return false;
  return VISIBLE_ELEMENTS.test(node.tagName) || node.childNodes.some(hasContent);
}

/** Ignores the live-update client that Vite adds to every page, because pages with classic scripts work without it. */
function isLocalModule(element: Element, base: URL, { origin }: URL): boolean {
  const source = attribute(element, "src");
  if (element.tagName !== "script" || attribute(element, "type") !== "module" || !source) return false;
  return URL.canParse(source, base) && new URL(source, base).origin === origin && !source.endsWith("/@vite/client");
}

function baseOf(elements: readonly Element[], address: URL): URL {
  const href = attribute(elements.find(({ tagName }) => tagName === "base") ?? {}, "href");
  return href && URL.canParse(href, address) ? new URL(href, address) : address;
}

async function inlineResources(element: Element, base: URL, load: LoadResource): Promise<void> {
  const style = attribute(element, "style");
  if (style) setAttribute(element, "style", await inlineStyles(style, base, load));
  switch (element.tagName) {
    case "link": {
      const isStylesheet = /\bstylesheet\b/i.test(attribute(element, "rel") ?? "");
      const sheet = isStylesheet && (await tryLoad(attribute(element, "href"), base, load, TYPES.style));
      if (!sheet) return;
      const media = element.attrs.filter(({ name }) => name === "media");
      const replacement = tree.createElement("style", element.namespaceURI, media);
      setText(replacement, await inlineStyles(sheet.bytes.toString(), sheet.address, load));
      if (element.parentNode) tree.insertBefore(element.parentNode, replacement, element);
      return tree.detachNode(element);
    }
    case "style":
      return setText(element, await inlineStyles(textOf(element), base, load));
    case "img": {
      const picture = await tryLoad(attribute(element, "src"), base, load, TYPES.picture);
      if (!picture) return;
      setAttribute(element, "src", dataUrl(picture));
      element.attrs = element.attrs.filter(({ name }) => name !== "srcset");
      return;
    }
    case "source":
      // Remove `source` elements of a `picture`, because browsers would prefer them to the inlined image.
      return element.parentNode?.nodeName === "picture" ? tree.detachNode(element) : undefined;
    case "script": {
      if (attribute(element, "type") === "module") return;
      const script = await tryLoad(attribute(element, "src"), base, load, TYPES.script);
      if (!script) return;
      element.attrs = element.attrs.filter(({ name }) => name !== "integrity");
      // Browsers run an inline script at once, but a deferred one needs the elements that follow it.
      if (element.attrs.some(({ name }) => name === "defer" || name === "async")) {
        return setAttribute(element, "src", dataUrl(script));
      }
      element.attrs = element.attrs.filter(({ name }) => name !== "src");
      return setText(element, script.bytes.toString().replace(/<\/(?=script)/gi, "<\\/"));
    }
  }
}

async function inlineStyles(css: string, base: URL, load: LoadResource, depth = 0): Promise<string> {
  const parts: string[] = [];
  let end = 0;
  for (const match of css.matchAll(STYLE_REFERENCE)) {
    const [whole, , imported, ...references] = match;
    const type = imported ? TYPES.style : TYPES.styleResource;
    const resource = await tryLoad(imported ?? references.find(Boolean), base, load, type);
    parts.push(css.slice(end, match.index));
    end = match.index + whole.length;
    if (!resource) parts.push(whole);
    else if (!imported) parts.push(`url("${dataUrl(resource)}")`);
    else if (depth < MAX_IMPORT_DEPTH) {
      parts.push(await inlineStyles(resource.bytes.toString(), resource.address, load, depth + 1));
    }
  }
  return parts.join("") + css.slice(end);
}

async function tryLoad(reference: string | undefined, base: URL, load: LoadResource, type: RegExp) {
  if (!reference || !URL.canParse(reference, base)) return undefined;
  const address = new URL(reference, base);
  if (!/^https?:$/.test(address.protocol)) return undefined;
  const resource = await load(address).catch(ignored("the page shows without it"));
  return resource && type.test(resource.mime) ? { ...resource, address } : undefined;
}

function dataUrl({ bytes, mime }: Resource): string {
  return `data:${mime};base64,${bytes.toString("base64")}`;
}

function elementsOf(node: DefaultTreeAdapterTypes.Node): Element[] {
  const own = tree.isElementNode(node) ? [node] : [];
  return "childNodes" in node ? [...own, ...node.childNodes.flatMap(elementsOf)] : own;
}

function attribute({ attrs = [] }: Partial<Element>, wanted: string): string | undefined {
  return attrs.find(({ name }) => name === wanted)?.value;
}

function setAttribute(element: Element, name: string, value: string): void {
  element.attrs = element.attrs.map((attribute) => (attribute.name === name ? { ...attribute, value } : attribute));
}

function textOf(element: Element): string {
  return element.childNodes.map((node) => (tree.isTextNode(node) ? node.value : "")).join("");
}

function setText(element: Element, text: string): void {
  element.childNodes = [];
  tree.insertText(element, text);
}
