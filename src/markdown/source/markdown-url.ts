import { withoutLineNumber } from "@shared/links/without-line-number";
import { DRIVE_PATH_PATTERN, linkLocalPath } from "@/lib/links/local-path";
import { isThreadLink } from "@/lib/references/thread-links";

const SAFE_SCHEMES: ReadonlySet<string> = new Set(["http", "https", "mailto", "irc", "ircs", "xmpp"]);

/** Sanitises a link or image URL. Returns "" for an unsafe scheme or an invalid local path. */
export function markdownUrlTransform(url: string): string {
  if (isThreadLink(url)) return url;
  const path = /^[a-z]:%5c/i.test(url) ? url.replace(/%5c/gi, "\\") : url;
  if (/^file:\/\//i.test(path) || DRIVE_PATH_PATTERN.test(path) || path.startsWith("\\\\")) {
    return linkLocalPath(path) === undefined ? "" : path;
  }
  const scheme = /^[^/?#:]*(?=:)/.exec(withoutLineNumber(url))?.[0];
  return scheme === undefined || SAFE_SCHEMES.has(scheme.toLowerCase()) ? url : "";
}
