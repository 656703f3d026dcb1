import { decodeUrlPart } from "@/lib/links/decode-url-part";

/** The path of the web page that an address or a path names; other files have none. */
export function htmlPathFromUrl(address: string): string | undefined {
  const withoutScheme = address.trim().replace(/^https?:\/\//i, "");
  const start = withoutScheme.indexOf("/");
  if (start < 0) return undefined;
  const path = withoutScheme.slice(start).replace(/[?#].*$/s, "");
  return /\.html?$/i.test(path) ? (decodeUrlPart(path) ?? path) : undefined;
}

/** Where a served page lies in the workspace: a server's root may be any folder, so the shortest match is taken. */
export function resolveWorkspaceHtml(path: string, workspaceFiles: readonly string[]): string {
  const matches = workspaceFiles.filter((file) => file.endsWith(path));
  return matches.toSorted((one, other) => one.length - other.length)[0] ?? `/workspace${path}`;
}
