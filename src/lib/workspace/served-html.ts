import { decodeUrlPart } from "@shared/links/decode-url-part";

/** The path of the HTML page in a URL or path; undefined for other files. */
export function htmlPathFromUrl(address: string): string | undefined {
  const withoutScheme = address.trim().replace(/^https?:\/\//i, "");
  const start = withoutScheme.indexOf("/");
  if (start < 0) return undefined;
  const path = withoutScheme.slice(start).replace(/[?#].*$/s, "");
  return /\.html?$/i.test(path) ? (decodeUrlPart(path) ?? path) : undefined;
}

/**
 * Finds a served page in the workspace. The server's root can be any folder. A folder that is named in `command`, which
 * started the server, comes first, then the shortest matching path.
 */
export function resolveWorkspaceHtml(path: string, workspaceFiles: readonly string[], command = ""): string {
  const matches = workspaceFiles.filter((file) => file.endsWith(path));
  const words: readonly string[] = command.match(/[^\s"'`=;&|()]+/g) ?? [];
  const folders = words.map((word) => `/${word.replace(/^(\.{0,2}\/)+|\/$/g, "")}`);
  const named = matches.filter((file) => folders.some((folder) => file.slice(0, -path.length).endsWith(folder)));
  const likely = named.length > 0 ? named : matches;
  return likely.toSorted((one, other) => one.length - other.length)[0] ?? `/workspace${path}`;
}
