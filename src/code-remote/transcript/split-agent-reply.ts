import { IDE_MEDIA_PREFIX } from "@shared/code-remote/records";
import { decodeUrlPart } from "@shared/links/decode-url-part";
import { linkedPath } from "@shared/links/linked-path";
import { withoutLineNumber } from "@shared/links/without-line-number";
import { maskCodeRegions } from "@shared/rooms/code-regions";

export type ReplySegment =
  | { readonly kind: "text"; readonly text: string }
  | { readonly kind: "image"; readonly src: string; readonly alt: string };

export interface AgentReply {
  readonly segments: readonly ReplySegment[];
  /** The paths on the computer that the reply refers to. */
  readonly files: readonly string[];
  /** The URLs of pages from local servers on the computer. */
  readonly pages: readonly string[];
}

const MAX_FILES = 8;
const MAX_PAGES = 4;

const MARKDOWN_IMAGE_PATTERN = /!\[([^[\]]*)\]\(\s*<?([^()\s<>]+)>?\s*\)/g;
/** The target can contain spaces and parentheses, as in "Budget (1).xlsx". */
const MARKDOWN_LINK_PATTERN = /(?<!!)\[([^[\]]+)\]\(\s*<?([^()\s<>"](?:[^()\n<>"]|\([^()\n<>"]*\))*)>?\)/g;
/** An absolute path with an extension, as inline code. */
const CODE_PATH_PATTERN = /`((?:[a-z]:[\\/]|\/)[^`\r\n]*\.[a-z\d]{1,8})`/gi;
/** Matches the URL of a local server: its host, which must end there, and its path. */
const LOCAL_SERVER_URL_PATTERN =
  /(https?:\/\/(?:localhost|127\.0\.0\.1|\[::1\]|[\w-]+\.localhost)(?![\w-]|\.\w)(?::\d{2,5})?)(\/[^\s"'<>`]*)?/gi;

/**
 * Splits a reply into the parts that the phone renders differently. Images and links inside code remain text. Web
 * images are included only if they use https.
 */
export function splitAgentReply(reply: string): AgentReply {
  const isCode = maskCodeRegions(reply);
  const files = new Set<string>();
  const addFile = (reference: string) => {
    const path = /^file:/i.test(reference) ? pathOfFileUrl(reference) : reference.trim();
    if (path && files.size < MAX_FILES) files.add(path);
  };

  const pieces: { readonly start: number; readonly source: string; readonly image?: ReplySegment }[] = [];
  let start = 0;
  for (const { 0: markdown, 1: alt = "", 2: src = "", index } of reply.matchAll(MARKDOWN_IMAGE_PATTERN)) {
    if (isCode[index]) continue;
    const source = reply.slice(start, index);
    pieces.push({ start, source, ...(isImageSource(src) && { image: { kind: "image", src, alt } }) });
    if (isLocalPathRef(src)) addFile(decodePath(src));
    start = index + markdown.length;
  }
  pieces.push({ start, source: reply.slice(start) });

  const segments: ReplySegment[] = [];
  for (const { start, source, image } of pieces) {
    const text = source.replace(MARKDOWN_LINK_PATTERN, (link, label: string, target: string, index: number) => {
      if (isCode[start + index] || !isLocalPathRef(target)) return link;
      addFile(decodePath(target));
      return label;
    });
    for (const [, path = ""] of text.matchAll(CODE_PATH_PATTERN)) addFile(path);
    const last = segments.at(-1);
    if (text.trim() && last?.kind === "text") segments.splice(-1, 1, { kind: "text", text: last.text + text });
    else if (text.trim()) segments.push({ kind: "text", text });
    if (image) segments.push(image);
  }
  return { segments, files: [...files], pages: localPages(reply) };
}

/** The path in a link, or the file URL, which `pathOfFileUrl` decodes. */
function decodePath(target: string): string {
  return /^file:/i.test(target) ? target : linkedPath(target);
}

/** The path of a file URL, without the fragment or line number. */
function pathOfFileUrl(address: string): string | undefined {
  const path = URL.canParse(address) ? decodeUrlPart(withoutLineNumber(new URL(address).pathname)) : undefined;
  return path?.replace(/^\/(?=[a-z]:)/i, "");
}

/** Whether a URL leads to a local server. On the phone, that is one on the paired computer. */
export function isLocalPage(url: string): boolean {
  return url.search(LOCAL_SERVER_URL_PATTERN) === 0;
}

function localPages(text: string): readonly string[] {
  const addresses = Array.from(
    text.matchAll(LOCAL_SERVER_URL_PATTERN),
    ([, host = "", path = ""]) => host + path.replace(/(?<![.,;:!?*_)\]])[.,;:!?*_)\]]+$/, ""),
  );
  return [...new Set(addresses)].slice(0, MAX_PAGES);
}

function isImageSource(target: string): boolean {
  return target.startsWith(IDE_MEDIA_PREFIX) || /^https:/i.test(target);
}

function isLocalPathRef(target: string): boolean {
  return /^(?:file:|[a-z]:[\\/]|\/(?!\/))/i.test(target);
}
