/** The folder on a bot's computer that holds its memory files. */
export const MEMORY_ROOT = "/workspace/.zendrel/memory";

/** The file that the agent loads into every turn. */
export const MEMORY_INDEX_FILE = `${MEMORY_ROOT}/MEMORY.md`;

/** Resolves the path of a request against the memory folder. */
export function memoryPath(path: string): string {
  return path.startsWith("/") ? path : `${MEMORY_ROOT}/${path}`;
}

/** The path relative to the memory folder; undefined for a file outside it. */
export function memoryRelativePath(path: string): string | undefined {
  const file = /^(?:\/workspace\/)?\.zendrel\/memory\/(.+)$/.exec(path.replaceAll("\\", "/"))?.[1];
  return file?.includes("..") ? undefined : file;
}
