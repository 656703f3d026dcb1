import { existsSync } from "node:fs";
import { basename, join, parse } from "node:path";

const HIGHEST_SUGGESTION = 999;

/**
 * Puts a file into a folder under its own name, or under the first numbered one that is free: "report (1).pdf". `put`
 * must fail with EEXIST where something lies already, so that nothing is ever replaced.
 */
export async function putUnderFreeName(
  folder: string,
  name: string,
  put: (path: string) => Promise<void>,
): Promise<string> {
  for (let number = 0; ; number++) {
    const path = join(folder, numbered(name, number));
    try {
      await put(path);
      return path;
    } catch (problem) {
      if ((problem as NodeJS.ErrnoException).code !== "EEXIST") throw problem;
    }
  }
}

/** What a dialog offers for a new file: its name, or "report (2).pdf" when there is one already. */
export function suggestName(folder: string, name: string): string {
  for (let number = 1; number <= HIGHEST_SUGGESTION; number++) {
    const candidate = numbered(name, number === 1 ? 0 : number);
    if (!existsSync(join(folder, candidate))) return candidate;
  }
  return basename(name);
}

/** Only the last part of a name counts, so that it cannot point out of the folder. */
function numbered(name: string, number: number): string {
  const { name: stem, ext } = parse(name.replaceAll("\\", "/"));
  return number === 0 ? stem + ext : `${stem} (${number})${ext}`;
}
