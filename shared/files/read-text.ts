import { readFileSync } from "node:fs";

/**
 * Returns undefined only if the file does not exist. Any other failure throws: a caller that took an unreadable file
 * for a missing one would overwrite it.
 */
export function readTextIfExists(file: string): string | undefined {
  try {
    return readFileSync(file, "utf8");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
    throw error;
  }
}
