import { decodeUrlPart } from "@shared/links/decode-url-part";
import { shortenFileName } from "./shorten-file-name";

/** File extensions by MIME type. A saved image gets the extension of its type, regardless of its name. */
const DOWNLOAD_IMAGE_EXTENSIONS: ReadonlyMap<string, string> = new Map([
  ["image/avif", "avif"],
  ["image/bmp", "bmp"],
  ["image/gif", "gif"],
  ["image/heic", "heic"],
  ["image/heif", "heif"],
  ["image/jpeg", "jpg"],
  ["image/png", "png"],
  ["image/tiff", "tiff"],
  ["image/webp", "webp"],
]);
const IMAGE_ENDING = /\.(avif|bmp|gif|heic|heif|jpeg|jpg|png|tif|tiff|webp)$/i;

const MAX_NAME_LENGTH = 180;

/** Matches device names that Windows reserves, with any extension. */
const DEVICE_NAME = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])(?:\.|$)/i;

export interface DownloadSource {
  /** The response's Content-Disposition header. */
  readonly header?: string | null;
  /** The fallback name if the header has none. */
  readonly name?: string;
  /**
   * The path or URL that the file came from. An image gets its extension from here if `mime` does not determine one.
   */
  readonly path?: string;
  readonly mime?: string | null;
}

export function downloadFileName({ header, name, path, mime }: DownloadSource): string {
  const base = parseContentDispositionName(header) ?? safeDownloadName(name);
  const type = (mime?.split(";")[0] ?? "").trim().toLowerCase();
  const extension = DOWNLOAD_IMAGE_EXTENSIONS.get(type) ?? IMAGE_ENDING.exec(pathOf(path ?? ""))?.[1]?.toLowerCase();
  return extension ? withExtension(base, extension) : base;
}

/** Makes a file name valid on every desktop system: drops directories, and control and bidirectional characters. */
export function safeDownloadName(name = ""): string {
  const [last = ""] = /[^\\/]*$/.exec(name) ?? [];
  const safe = last
    .normalize("NFC")
    .replace(/[\p{Cc}\u202A-\u202E\u2066-\u2069]/gu, "")
    .replace(/\p{Cs}/gu, "")
    .replace(/[<>:"|?*]/g, "_")
    .trim();
  const cut = shortenFileName(safe, MAX_NAME_LENGTH).replace(/[. ]+$/, "") || "download";
  return DEVICE_NAME.test(cut) ? `_${cut}` : cut;
}

export function parseContentDispositionName(header: string | null | undefined): string | undefined {
  if (!header) return undefined;
  const extended = /(?:^|;)\s*filename\*\s*=\s*(?:UTF-8'[^']*')?([^;]*)/i.exec(header)?.[1]?.trim();
  const name = extended && decodeUrlPart(extended.replace(/^"|"$/g, ""));
  if (name !== undefined && name !== "") return safeDownloadName(name);
  const quoted = /(?:^|;)\s*filename\s*=\s*"((?:\\.|[^"\\])*)"/i.exec(header)?.[1];
  if (quoted !== undefined) return safeDownloadName(quoted.replace(/\\(.)/g, "$1"));
  const bare = /(?:^|;)\s*filename\s*=\s*([^;]*)/i.exec(header)?.[1]?.trim();
  return bare ? safeDownloadName(bare) : undefined;
}

function withExtension(name: string, extension: string): string {
  const stem = name.replace(/\.[^.\s]*$/, "") || "image";
  return `${firstCharacters(stem, MAX_NAME_LENGTH - extension.length - 1)}.${extension}`;
}

function pathOf(source: string): string {
  const [path = ""] = /^[^?#]*/.exec(source) ?? [];
  return decodeUrlPart(path) ?? path;
}

function firstCharacters(text: string, length: number): string {
  return [...text].slice(0, length).join("");
}
