import { renameSync, rmSync, writeFileSync } from "node:fs";

/**
 * Replaces a file atomically, so that a crash leaves either the old or the new content. Only its owner can read it.
 * Without `flush` that does not hold for a power failure, but the call does not wait for the disk.
 */
export function writeFileAtomically(file: string, text: string, { flush = true } = {}): void {
  const draft = `${file}.new`;
  try {
    rmSync(draft, { force: true });
    writeFileSync(draft, text, { flag: "wx", mode: 0o600, flush });
    renameSync(draft, file);
  } catch (error) {
    rmSync(draft, { force: true });
    throw error;
  }
}
