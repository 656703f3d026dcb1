import { existsSync } from "node:fs";
import { basename, join, parse } from "node:path";

const HIGHEST_SUGGESTION = 999;

/**
 * Writes a file under `name`, or under the first free numbered name like "report (1).pdf". `put` must fail with EEXIST
 * if the path exists, so that nothing is overwritten.
 */
export async function putUnderFreeName(
  folder: string,
  name: string,
  put: (path: string) => Promise<void>,
): Promise<string> {
  for (let number = 0; ; number++) {
    const path = join(folder, numberedName(name, number));
    try {
      await put(path);
      return path;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    }
  }
}

/** Suggests a name for the save dialog: `name` itself, or "report (2).pdf" if that is taken. */
export function defaultSaveName(folder: string, name: string): string {
  for (let number = 1; number <= HIGHEST_SUGGESTION; number++) {
    const candidate = numberedName(name, number === 1 ? 0 : number);
    if (!existsSync(join(folder, candidate))) return candidate;
  }
  return basename(name);
}

/** Uses only the base name, so that the result cannot point outside the folder. */
function numberedName(name: string, number: number): string {
  const { name: stem, ext } = parse(name.replaceAll("\\", "/"));
  return number === 0 ? stem + ext : `${stem} (${number})${ext}`;
}
