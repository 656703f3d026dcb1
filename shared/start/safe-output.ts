import { format } from "node:util";
import { ignored } from "@shared/errors/ignored";

/**
 * Matches control characters except tab and line feed. Terminals interpret them, for example to move the cursor or
 * change the title.
 */
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not reach the terminal
const CONTROLS = /[\0-\x08\x0b-\x1f\x7f-\x9f]/g;

/**
 * Makes `console` safe for texts from other accounts, web pages and commands. Continuation lines are indented, so that
 * none can imitate a line of the app itself, such as the one with the URL to open.
 */
export function escapeConsoleOutput(output: Pick<Console, "log" | "info" | "warn" | "error"> = console): void {
  for (const level of ["log", "info", "warn", "error"] as const) {
    const write = output[level].bind(output);
    output[level] = (...values: unknown[]) => write("%s", escapeControls(format(...values)));
  }
}

/** Keeps the process running when its output cannot be written, for example to a log file on a full disk. */
export function ignoreOutputErrors(): void {
  for (const output of [process.stdout, process.stderr]) {
    output.on("error", ignored("the log is only for troubleshooting"));
  }
}

/** Replaces control characters with visible escapes and indents continuation lines. */
export function escapeControls(text: string): string {
  return text
    .replace(/\r\n/g, "\n")
    .replace(CONTROLS, (character) => `\\x${character.charCodeAt(0).toString(16).padStart(2, "0")}`)
    .replace(/\n(?=\S)/g, "\n    ");
}
