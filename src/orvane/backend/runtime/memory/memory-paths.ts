/** Where a bot's computer keeps what the bot remembers. */
export const MEMORY_ROOT = "/workspace/.zendrel/memory";

/** The path of a memory file below the memory folder; nothing for a file that lies elsewhere. */
export function memoryRelativePath(path: string): string | undefined {
  const file = /^(?:\/workspace\/)?\.zendrel\/memory\/(.+)$/.exec(path.replaceAll("\\", "/"))?.[1];
  return file?.includes("..") ? undefined : file;
}
