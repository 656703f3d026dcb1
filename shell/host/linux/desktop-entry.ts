import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** The name of the file that makes this install known to the desktop. Docks match the app's window and badge to it. */
export const DESKTOP_ENTRY = "orvane-zoravar.desktop";

interface Entry {
  readonly command: readonly string[];
  readonly icon: string;
  readonly schemes: readonly string[];
}

/** Writes the entry into a folder of applications. */
export function writeDesktopEntry(folder: string, { command, icon, schemes }: Entry): void {
  const lines = [
    "[Desktop Entry]",
    "Type=Application",
    "Name=Orvane Zoravar",
    `Icon=${escapeText(icon)}`,
    "StartupWMClass=orvane",
    `Exec=${command.map(quote).join(" ")} %u`,
    `MimeType=${schemes.map((scheme) => `x-scheme-handler/${scheme};`).join("")}`,
    "",
  ];
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, DESKTOP_ENTRY), lines.join("\n"));
}

/** Quotes a word of the command: first for the command line, then for the file, in which `%` starts a field code. */
function quote(word: string): string {
  return `"${escapeText(word.replace(/["`$\\]/g, "\\$&")).replaceAll("%", "%%")}"`;
}

function escapeText(text: string): string {
  return text.replaceAll("\\", "\\\\");
}
