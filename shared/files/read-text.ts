import { readFileSync } from "node:fs";

/** Returns undefined only if there is no such file. One that cannot be read throws: taken for empty, it would be lost. */
export function readTextIfExists(file: string): string | undefined {
  try {
    return readFileSync(file, "utf8");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
    throw error;
  }
}
