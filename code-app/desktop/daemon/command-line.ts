import { existsSync } from "node:fs";
import { mkdir, rm, symlink, writeFile } from "node:fs/promises";
import { homedir } from "node:os";
import { dirname, join } from "node:path";

/** Returns the path at which the `orvane-ide` command is installed, and the launcher of this install that it runs. */
export function cliPaths(platform: string = process.platform): {
  readonly installed: string;
  readonly bundled: string;
} {
  const name = platform === "win32" ? "orvane-ide.cmd" : "orvane-ide";
  const resources = process.env.ORVANE_IDE_RESOURCES_PATH ?? join(__dirname, "..");
  return { installed: join(homedir(), ".local", "bin", name), bundled: join(resources, "bin", name) };
}

export async function installCli(platform: string = process.platform): Promise<void> {
  const { installed, bundled } = cliPaths(platform);
  if (!existsSync(bundled)) throw new Error("This copy of Orvane Code has no command line.");
  await mkdir(dirname(installed), { recursive: true });
  await rm(installed, { force: true });
  if (platform !== "win32") return symlink(bundled, installed);
  await writeFile(installed, `@echo off\r\nset "BUNDLED_CLI=${bundled}"\r\n"%BUNDLED_CLI%" %*\r\n`);
}
