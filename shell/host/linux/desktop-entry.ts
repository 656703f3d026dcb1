import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const NAME = "orvane-zoravar";

/** The name of the desktop entry file. Docks use it to match the app's window and badge to its icon. */
export const DESKTOP_ENTRY = `${NAME}.desktop`;

interface Entry {
  /** The command that starts the app; the opened link is appended to it. */
  readonly command: readonly string[];
  readonly icon: string;
  readonly schemes: readonly string[];
}

/**
 * Writes the entry into the user's data folder. It runs the command through a script, because some desktops do not
 * understand quoted words in an entry.
 */
export function writeDesktopEntry(dataHome: string, { command, icon, schemes }: Entry): void {
  const script = join(dataHome, NAME, "open");
  mkdirSync(join(dataHome, NAME), { recursive: true });
  writeFileSync(script, `#!/bin/sh\nexec ${command.map(quoteForShell).join(" ")} "$@"\n`, { mode: 0o755 });
  const lines = [
    "[Desktop Entry]",
    "Type=Application",
    "Name=Orvane Zoravar",
    `Icon=${icon.replaceAll("\\", "\\\\")}`,
    "StartupWMClass=orvane",
    `Exec=${quoteForEntry(script)} %u`,
    `MimeType=${schemes.map((scheme) => `x-scheme-handler/${scheme};`).join("")}`,
    "",
  ];
  mkdirSync(join(dataHome, "applications"), { recursive: true });
  writeFileSync(join(dataHome, "applications", DESKTOP_ENTRY), lines.join("\n"));
}

function quoteForShell(word: string): string {
  return `'${word.replaceAll("'", "'\\''")}'`;
}

/** Quotes a word for the command line and then for the desktop entry, in which `%` starts a field code. */
function quoteForEntry(word: string): string {
  if (/^[\w/.+-]+$/.test(word)) return word;
  const quoted = word.replace(/["`$\\]/g, "\\$&").replaceAll("\\", "\\\\");
  return `"${quoted.replaceAll("%", "%%")}"`;
}
