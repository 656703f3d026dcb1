/** The folder on a bot's computer that holds its memory files. */
export const MEMORY_ROOT = "/workspace/.zendrel/memory";

/** The path relative to the memory folder; undefined for a file outside it. */
export function memoryRelativePath(path: string): string | undefined {
  const file = /^(?:\/workspace\/)?\.zendrel\/memory\/(.+)$/.exec(path.replaceAll("\\", "/"))?.[1];
  return file?.includes("..") ? undefined : file;
}
