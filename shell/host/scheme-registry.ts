import { execFile } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

/** The system's table of which program opens which kind of link. */
export interface SchemeRegistry {
  /** The name or command of the scheme's handler; empty if there is none. */
  handlerOf(scheme: string): Promise<string>;
  claim(scheme: string): Promise<void>;
}

const TIMEOUT_MS = 5000;
const DESKTOP_ENTRY = "orvane-zoravar-links.desktop";

/** `command` starts this app; the link is appended to it. macOS gives schemes only to app bundles, so it has none. */
export function schemeRegistry(command: readonly string[]): SchemeRegistry | undefined {
  if (process.platform === "darwin") return undefined;
  return process.platform === "win32" ? windowsRegistry(command) : desktopEntries(command);
}

function windowsRegistry(command: readonly string[]): SchemeRegistry {
  const tool = `${process.env.SystemRoot ?? "C:\\Windows"}\\System32\\reg.exe`;
  return {
    async handlerOf(scheme) {
      const listing = await run(tool, "query", `HKCR\\${scheme}\\shell\\open\\command`, "/ve").catch(() => "");
      return /REG_\w+\s+(.*)/.exec(listing)?.[1] ?? "";
    },
    async claim(scheme) {
      const key = `HKCU\\Software\\Classes\\${scheme}`;
      const line = [...command, "%1"].map((word) => `"${word}"`).join(" ");
      await run(tool, "add", key, "/v", "URL Protocol", "/d", "", "/f");
      await run(tool, "add", `${key}\\shell\\open\\command`, "/ve", "/d", line, "/f");
    },
  };
}

function desktopEntries(command: readonly string[]): SchemeRegistry {
  return {
    handlerOf: (scheme) => run("xdg-mime", "query", "default", `x-scheme-handler/${scheme}`),
    async claim(scheme) {
      const folder = join(process.env.XDG_DATA_HOME || join(homedir(), ".local/share"), "applications");
      const quote = (word: string) =>
        `"${word
          .replace(/["`$\\]/g, "\\$&")
          .replaceAll("\\", "\\\\")
          .replaceAll("%", "%%")}"`;
      const entry = ["[Desktop Entry]", "Type=Application", "Name=Orvane Zoravar", "NoDisplay=true"];
      entry.push(`Exec=${command.map(quote).join(" ")} %u`, `MimeType=x-scheme-handler/${scheme};`, "");
      mkdirSync(folder, { recursive: true });
      writeFileSync(join(folder, DESKTOP_ENTRY), entry.join("\n"));
      await run("xdg-mime", "default", DESKTOP_ENTRY, `x-scheme-handler/${scheme}`);
    },
  };
}

async function run(program: string, ...parameters: string[]): Promise<string> {
  return (await promisify(execFile)(program, parameters, { timeout: TIMEOUT_MS, windowsHide: true })).stdout.trim();
}
