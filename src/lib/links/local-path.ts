import { decodeUrlPart } from "@shared/links/decode-url-part";
import { linkedPath } from "@shared/links/linked-path";
import { withoutLineNumber } from "@shared/links/without-line-number";

export const DRIVE_PATH_PATTERN = /^[a-z]:[\\/]/i;

/** The file path that a link refers to; undefined for other links. Relative paths start at the bot's workspace. */
export function linkLocalPath(url: string): string | undefined {
  if (/^file:\/\//i.test(url)) return filePath(url);
  if (url.startsWith("\\\\") || DRIVE_PATH_PATTERN.test(url)) return url;
  // Ignore the line number: in "app.ts:42", "app.ts" is not a URL scheme.
  const hasScheme = /^[a-z][a-z\d+.-]*:/i.test(withoutLineNumber(url));
  if (url === "" || url.startsWith("//") || url.startsWith("#") || hasScheme) return undefined;
  return url;
}

/** Whether the path could be on the computer that runs the app. */
export function canShowInFolder(path: string): boolean {
  return DRIVE_PATH_PATTERN.test(path) || /^\/(?:Users|home)\//.test(path);
}

/** Returns the path of the file that a link refers to. Windows paths and file URLs keep their "%" and "#". */
export function referredPath(address: string): string {
  const linked = linkLocalPath(address);
  if (linked === undefined) return address;
  return /^(?:file:|[a-z]:[\\/]|\\\\)/i.test(address) ? withoutLineNumber(linked) : linkedPath(linked);
}

function filePath(address: string): string | undefined {
  if (!URL.canParse(address) || /[?#]/.test(address)) return undefined;
  const { username, password, port, hostname, pathname } = new URL(address);
  if (username || password || port) return undefined;
  const path = decodeUrlPart(pathname);
  if (path === undefined) return undefined;
  if (hostname !== "" && hostname !== "localhost") return `//${hostname}${path}`;
  return /^\/[a-z]:[\\/]/i.test(path) ? path.slice(1) : path;
}
