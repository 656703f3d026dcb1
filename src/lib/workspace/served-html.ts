import { decodeUrlPart } from "@shared/links/decode-url-part";

/** The path of the HTML page in a URL or path; undefined for other files. */
export function htmlPathFromUrl(address: string): string | undefined {
  const withoutScheme = address.trim().replace(/^https?:\/\//i, "");
  const start = withoutScheme.indexOf("/");
  if (start < 0) return undefined;
  const path = withoutScheme.slice(start).replace(/[?#].*$/s, "");
  return /\.html?$/i.test(path) ? (decodeUrlPart(path) ?? path) : undefined;
}

/** Finds a served page in the workspace. The server's root can be any folder, so the shortest matching path wins. */
export function resolveWorkspaceHtml(path: string, workspaceFiles: readonly string[]): string {
  const matches = workspaceFiles.filter((file) => file.endsWith(path));
  return matches.toSorted((one, other) => one.length - other.length)[0] ?? `/workspace${path}`;
}
