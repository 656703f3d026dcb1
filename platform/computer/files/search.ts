import { ComputerError } from "../computer-error";
import type { Machine } from "../machine/machine";
import { startProgram } from "../programs/program";
import searchProgram from "./search-inside.js?raw";

const SEARCH_TIMEOUT_MS = 20_000;

/**
 * Finds file names below `/workspace` that contain `part`. `type` is "file", "directory" or empty. Returns JSON text.
 */
export function searchNames(machine: Machine, part: string, type: string, limit: string): Promise<string> {
  return search(machine, ["names", part, type, limit]);
}

/** Finds lines below `/workspace` that match a pattern. Returns JSON text. */
export function searchText(machine: Machine, pattern: string): Promise<string> {
  return search(machine, ["text", pattern]);
}

async function search(machine: Machine, wanted: readonly string[]): Promise<string> {
  if (wanted.some((text) => text.includes("\0"))) throw new ComputerError(400, "A search cannot contain NUL");
  const command = ["node", "--input-type=module", "-e", searchProgram, "--", ...wanted];
  let found = "";
  const program = startProgram(machine, command, "/workspace", (text) => {
    found += text;
  });
  const tooLong = setTimeout(program.stop, SEARCH_TIMEOUT_MS);
  await program.ended;
  clearTimeout(tooLong);
  if (program.end?.exitCode === 0) return found;
  const reason = /SyntaxError: (.*)/.exec(found)?.[1] ?? "it took too long";
  throw new ComputerError(400, `The search failed: ${reason}`);
}
