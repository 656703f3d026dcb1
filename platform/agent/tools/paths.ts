import { posix } from "node:path";

const WORKSPACE = "/workspace";
export const SKILLS_FOLDER = `${WORKSPACE}/.zendrel/opencode/skills`;

/** The path as the computer itself would write it, whether or not it was given relative to the workspace. */
export function absolutePath(path: string): string {
  return posix.resolve(WORKSPACE, path);
}

/** The path as a person reads it: relative to the workspace for what lies there. */
export function shortPath(path: string): string {
  const absolute = absolutePath(path);
  return absolute.startsWith(`${WORKSPACE}/`) ? absolute.slice(WORKSPACE.length + 1) : absolute;
}

/** The text as one word of a shell command. */
export function shellWord(text: string): string {
  return /^[\w./@%+=:,][\w./@%+=:,-]*$/.test(text) ? text : `'${text.replaceAll("'", `'\\''`)}'`;
}

/** A Markdown link by which the person can open or save the file. */
export function fileLink(path: string): string {
  const address = encodeURI(absolutePath(path)).replace(/[()#?]/g, (mark) => `%${mark.charCodeAt(0).toString(16)}`);
  return `[${shortPath(path).replace(/[[\]]/g, "\\$&")}](${address})`;
}
