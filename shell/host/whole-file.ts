import { renameSync, rmSync, writeFileSync } from "node:fs";

/** Replaces a file in one step: whatever happens, the old text or the new one is there. Only its owner can read it. */
export function writeWholeFile(file: string, text: string): void {
  const draft = `${file}.new`;
  try {
    rmSync(draft, { force: true });
    writeFileSync(draft, text, { flag: "wx", mode: 0o600, flush: true });
    renameSync(draft, file);
  } catch (problem) {
    rmSync(draft, { force: true });
    throw problem;
  }
}
