import { decodeUrlPart } from "@/lib/links/decode-url-part";

/** Saved pictures get the extension of what they are, whatever they were called. */
const IMAGE_EXTENSIONS: ReadonlyMap<string, string> = new Map([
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

const LONGEST_NAME = 180;

/** Names that Windows keeps for devices, whatever follows their first dot. */
const DEVICE_NAME = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])(?:\.|$)/i;

export interface DownloadSource {
  /** The answer's content-disposition header. */
  readonly header?: string | null;
  /** Where the header gives no name. */
  readonly name?: string;
  /** The path or address that the file came from. */
  readonly path?: string;
  readonly mime?: string | null;
}

/** The name that a file is saved under. */
export function downloadFileName({ header, name, path, mime }: DownloadSource): string {
  const base = parseContentDispositionName(header) ?? safeDownloadName(name);
  const type = (mime?.split(";")[0] ?? "").trim().toLowerCase();
  const extension = IMAGE_EXTENSIONS.get(type) ?? IMAGE_ENDING.exec(pathOf(path ?? ""))?.[1]?.toLowerCase();
  return extension ? withExtension(base, extension) : base;
}

/** The name as every desktop system takes it: of a path only the last part, without what looks like something else. */
export function safeDownloadName(name = ""): string {
  const [last = ""] = /[^\\/]*$/.exec(name) ?? [];
  const safe = last
    .normalize("NFC")
    .replace(/[\p{Cc}\u202A-\u202E\u2066-\u2069]/gu, "")
    .replace(/\p{Cs}/gu, "")
    .replace(/[<>:"|?*]/g, "_")
    .trim();
  const cut = beginning(safe, LONGEST_NAME).replace(/[. ]+$/, "") || "download";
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
  return `${beginning(stem, LONGEST_NAME - extension.length - 1)}.${extension}`;
}

function pathOf(source: string): string {
  const [path = ""] = /^[^?#]*/.exec(source) ?? [];
  return decodeUrlPart(path) ?? path;
}

function beginning(text: string, length: number): string {
  return [...text].slice(0, length).join("");
}
