import type { WorkspaceFile } from "./workspace-file";

/** The maximum length of an image's data URL: 10 MiB in base64. */
const IMAGE_DATA_URL_MAX_CHARS = 13_981_016;

const IMAGE_MIME_BY_EXTENSION: ReadonlyMap<string, string> = new Map([
  ["png", "image/png"],
  ["jpg", "image/jpeg"],
  ["jpeg", "image/jpeg"],
  ["gif", "image/gif"],
  ["webp", "image/webp"],
  ["avif", "image/avif"],
  ["svg", "image/svg+xml"],
  ["bmp", "image/bmp"],
  ["ico", "image/x-icon"],
]);

const SVG_TAG = /<svg[\s>]/i;

/** The magic bytes of the binary image formats, one character per byte. */
const ICON_SIGNATURE = "\0\0\u0001\0";
const SIGNATURES = [/^\x89PNG/, /^\xff\xd8\xff/, /^GIF8/, /^BM/, /^RIFF.{4}WEBP/s, /^.{4}ftyp(?:avif|avis|mif1)/s];

/** Converts a workspace file to a data URL. Returns undefined if it is not an image or is too large. */
export function workspaceImageDataUrl(path: string, { content, encoding }: WorkspaceFile): string | undefined {
  const extension = path.slice(path.lastIndexOf(".") + 1).toLowerCase();
  const mime = IMAGE_MIME_BY_EXTENSION.get(extension);
  if (!mime || !content || content.length > IMAGE_DATA_URL_MAX_CHARS) return undefined;
  if (encoding === "base64") {
    return sniffImageBase64(content, extension) ? `data:${mime};base64,${content}` : undefined;
  }
  if (extension !== "svg" || !SVG_TAG.test(content.slice(0, 4096))) return undefined;
  const escaped = encodeURIComponent(content).replace(/['()]/g, (mark) => `%${mark.charCodeAt(0).toString(16)}`);
  return `data:image/svg+xml;charset=utf-8,${escaped}`;
}

/** Whether the content starts like an image. A raster format need not match the extension. */
function sniffImageBase64(content: string, extension: string): boolean {
  const isSvg = extension === "svg";
  try {
    const beginning = atob(content.slice(0, isSvg ? 5464 : 16));
    return isSvg
      ? SVG_TAG.test(beginning)
      : beginning.startsWith(ICON_SIGNATURE) || SIGNATURES.some((signature) => signature.test(beginning));
  } catch {
    return false;
  }
}
