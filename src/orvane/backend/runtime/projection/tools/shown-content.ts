import { fileNameLabel } from "@shared/values/code-block";

const PICTURE = /\.(?:png|jpe?g|gif|webp|avif|bmp)$/i;
const SCHEME = /^[a-z][a-z\d+.-]*:/i;
const LINKED_TYPES = new Set(["file", "pdf", "video", "audio", "document"]);

type ShowInput = Readonly<Record<string, unknown>>;

/** Converts the show tool's input to a markdown image or link; null for other content. */
export function shownContentText(input: ShowInput | undefined): string | null {
  if (!input) return null;
  const type = textOf(input.type).toLowerCase();
  const title = labelOf(textOf(input.title));
  const path = textOf(input.path) || textOf(input.filePath) || textOf(input.file_path);
  return path && !SCHEME.test(path) ? shownFile(path, type, title) : shownAddress(textOf(input.url), type, title);
}

function shownFile(path: string, type: string, title: string): string {
  const fullPath = path.startsWith("/") ? path : `/workspace/${path.replace(/^\.\//, "")}`;
  const label = title || fileNameLabel(labelOf(afterLastSlash(fullPath)));
  const target = encodeURI(fullPath).replace(/[()#?$]/g, (mark) => `%${mark.charCodeAt(0).toString(16)}`);
  const isPicture = PICTURE.test(fullPath) || (type === "image" && !/\.svg$/i.test(fullPath));
  return `${isPicture ? "!" : ""}[${label}](${target})`;
}

function shownAddress(url: string, type: string, title: string): string | null {
  if (!/^https:\/\//i.test(url)) return null;
  const base = url.replace(/[?#].*$/s, "");
  const label = title || labelOf(decodeIfValid(afterLastSlash(base))) || "Open";
  if (type === "image" || PICTURE.test(base)) return `![${label}](${url})`;
  return LINKED_TYPES.has(type) ? `[${label}](${url})` : null;
}

/** Removes characters that would break the label of a Markdown link. */
function labelOf(text: string): string {
  return text.replace(/[[\]\r\n]+/g, " ").trim();
}

function afterLastSlash(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

function decodeIfValid(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

function textOf(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}
