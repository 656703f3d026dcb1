const WORKSPACE = "/workspace";
const OTHER_ROOTS = ["/tmp", "/home", "/opt"];
const ROOTS = [WORKSPACE, ...OTHER_ROOTS];

/** Makes a sandbox path absolute. A path outside the known roots is taken as relative to the workspace. */
export function absolutePath(path: string): string {
  return ROOTS.some((root) => isUnder(path, root)) ? path : `${WORKSPACE}/${path.replace(/^\/+/, "")}`;
}

/** The form of a path that the runtime's queries expect: relative inside the workspace, absolute elsewhere. */
export function runtimePath(path: string): string {
  if (OTHER_ROOTS.some((root) => isUnder(path, root))) return path;
  return (isUnder(path, WORKSPACE) ? path.slice(WORKSPACE.length) : path).replace(/^\/+/, "");
}

export function isRoot(path: string): boolean {
  return ROOTS.includes(path);
}

export function splitPath(path: string): { readonly folder: string; readonly name: string } {
  const slash = path.lastIndexOf("/");
  return { folder: path.slice(0, Math.max(slash, 0)), name: path.slice(slash + 1) };
}

function isUnder(path: string, root: string): boolean {
  return path === root || path.startsWith(`${root}/`);
}
