import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import agentBrowser from "./agent-browser.mjs?raw";
import browserActions from "./browser-actions.mjs?raw";
import browserDaemon from "./browser-daemon.mjs?raw";
import browserPage from "./browser-page.mjs?raw";
import pageTargets from "./page-targets.mjs?raw";

const FILES: Readonly<Record<string, string>> = {
  "agent-browser": '#!/bin/sh\nexec node "$(dirname "$0")/agent-browser.mjs" "$@"\n',
  "agent-browser.cmd": '@node "%~dp0agent-browser.mjs" %*\r\n',
  "agent-browser.mjs": agentBrowser,
  "browser-actions.mjs": browserActions,
  "browser-daemon.mjs": browserDaemon,
  "browser-page.mjs": browserPage,
  "page-targets.mjs": pageTargets,
};

/** Writes the platform's own commands beside a computer's folders and returns the host folder that holds them. */
export function installCommands(computerFolder: string): string {
  const folder = join(computerFolder, "commands");
  mkdirSync(folder, { recursive: true });
  for (const [name, text] of Object.entries(FILES)) writeFileSync(join(folder, name), text, { mode: 0o755 });
  return folder;
}
