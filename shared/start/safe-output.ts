import { format } from "node:util";

/** Control characters but tab and line feed. A terminal would obey them: move its cursor, change its title, and so on. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not reach the terminal
const CONTROLS = /[\0-\x08\x0b-\x1f\x7f-\x9f]/g;

/**
 * Makes `console` safe for texts from other accounts, web pages and commands. Further lines are indented, so that none
 * of them can pass for a line of the app, such as the one with the address to open.
 */
export function protectTerminal(output: Pick<Console, "log" | "info" | "warn" | "error"> = console): void {
  for (const level of ["log", "info", "warn", "error"] as const) {
    const write = output[level].bind(output);
    output[level] = (...values: unknown[]) => write("%s", printable(format(...values)));
  }
}

/** Writes control characters as text. */
export function printable(text: string): string {
  return text
    .replace(/\r\n/g, "\n")
    .replace(CONTROLS, (character) => `\\x${character.charCodeAt(0).toString(16).padStart(2, "0")}`)
    .replace(/\n(?=\S)/g, "\n    ");
}
