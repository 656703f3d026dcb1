import { isThreadLink } from "@/lib/references/thread-links";

const DRIVE_PATH_PATTERN = /^[a-z]:[\\/]/i;
const SAFE_SCHEMES: ReadonlySet<string> = new Set(["http", "https", "mailto", "irc", "ircs", "xmpp"]);

/** The address of a link or picture as it may be used; empty where it could run or read something here. */
export function markdownUrlTransform(url: string): string {
  if (isThreadLink(url)) return url;
  const path = /^[a-z]:%5c/i.test(url) ? url.replace(/%5c/gi, "\\") : url;
  if (/^file:\/\//i.test(path) || DRIVE_PATH_PATTERN.test(path) || path.startsWith("\\\\")) {
    return linkLocalPath(path) === undefined ? "" : path;
  }
  const scheme = /^[^/?#:]*(?=:)/.exec(url)?.[0];
  return scheme === undefined || SAFE_SCHEMES.has(scheme.toLowerCase()) ? url : "";
}

/** The file on a computer that an address names, if it names one. A relative path lies in the bot's workspace. */
export function linkLocalPath(url: string): string | undefined {
  if (/^file:\/\//i.test(url)) return filePath(url);
  if (url.startsWith("\\\\") || DRIVE_PATH_PATTERN.test(url)) return url;
  if (url === "" || url.startsWith("//") || url.startsWith("#") || /^[a-z][a-z\d+.-]*:/i.test(url)) return undefined;
  return url;
}

/** Whether the path may be one of the computer that the app runs on. */
export function canShowInFolder(path: string): boolean {
  return DRIVE_PATH_PATTERN.test(path) || /^\/(?:Users|home)\//.test(path);
}

function filePath(address: string): string | undefined {
  if (!URL.canParse(address) || /[?#]/.test(address)) return undefined;
  const { username, password, port, hostname, pathname } = new URL(address);
  if (username || password || port) return undefined;
  const path = decoded(pathname);
  if (path === undefined) return undefined;
  if (hostname !== "" && hostname !== "localhost") return `//${hostname}${path}`;
  return /^\/[a-z]:[\\/]/i.test(path) ? path.slice(1) : path;
}

function decoded(path: string): string | undefined {
  try {
    return decodeURIComponent(path);
  } catch {
    return undefined;
  }
}
