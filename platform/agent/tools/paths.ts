import { posix } from "node:path";
import { fileNameLabel } from "@shared/values/code-block";

const WORKSPACE = "/workspace";
export const SKILLS_FOLDER = `${WORKSPACE}/.zendrel/opencode/skills`;

/** Resolves a path against the workspace. */
export function absolutePath(path: string): string {
  return posix.resolve(WORKSPACE, path);
}

/** Returns a path for display: relative if it is inside the workspace, otherwise absolute. */
export function shortPath(path: string): string {
  const absolute = absolutePath(path);
  return absolute.startsWith(`${WORKSPACE}/`) ? absolute.slice(WORKSPACE.length + 1) : absolute;
}

/** Quotes text as a single shell argument. */
export function shellWord(text: string): string {
  return /^[\w./@%+=:,][\w./@%+=:,-]*$/.test(text) ? text : `'${text.replaceAll("'", `'\\''`)}'`;
}

/** Returns a Markdown link with which the user can open or save the file. */
export function fileLink(path: string): string {
  // An "@" would be removed from replies in rooms, as a mention.
  const address = encodeURI(absolutePath(path)).replace(/[()#?@$]/g, (mark) => `%${mark.charCodeAt(0).toString(16)}`);
  return `[${fileNameLabel(shortPath(path))}](${address})`;
}
