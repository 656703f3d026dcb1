import { renameSync, rmSync, writeFileSync } from "node:fs";

/** Replaces a file atomically, so that a crash leaves either the old or the new content. Only its owner can read it. */
export function writeFileAtomically(file: string, text: string): void {
  const draft = `${file}.new`;
  try {
    rmSync(draft, { force: true });
    writeFileSync(draft, text, { flag: "wx", mode: 0o600, flush: true });
    renameSync(draft, file);
  } catch (error) {
    rmSync(draft, { force: true });
    throw error;
  }
}
