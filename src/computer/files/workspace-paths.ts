import { WORKSPACE_ROOT } from "@/lib/workspace/workspace";

/**
 * The last segment of a path. Unlike in `lastSegment`, a backslash belongs to the name: the bot's computer runs Linux.
 */
export function lastPathSegment(path: string): string {
  return path.replace(/\/+$/, "").split("/").at(-1) || path;
}

/** Shows the agent's folder and settings file under the product's name. */
export function displayEntryName(name: string): string {
  return name === ".zendrel" ? ".orvane" : name.replace(/^zendrel(?=\.ya?ml$)/, "orvane");
}

export function workspaceCrumbs(path: string): { label: string; path: string }[] {
  const segments = path.slice(WORKSPACE_ROOT.length).split("/").filter(Boolean);
  const below = segments.map((segment, index) => ({
    label: displayEntryName(segment),
    path: [WORKSPACE_ROOT, ...segments.slice(0, index + 1)].join("/"),
  }));
  return [{ label: "Workspace", path: WORKSPACE_ROOT }, ...below];
}

export function parentWorkspacePath(path: string): string {
  const cut = path.lastIndexOf("/");
  return cut > WORKSPACE_ROOT.length ? path.slice(0, cut) : WORKSPACE_ROOT;
}

/**
 * Returns the message that asks the bot about a file. Quotes the path if necessary. Someone else may have named the
 * file, and the text after a line break in its name would look like a request of the user.
 */
export function requestAboutFile(path: string): string {
  const file = /[\s"]/.test(path) ? JSON.stringify(path) : path;
  return `Take a look at ${file} and tell me what's in it.`;
}
