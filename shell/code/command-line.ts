import { existsSync } from "node:fs";
import { readFile, readlink } from "node:fs/promises";
import { resolve } from "node:path";
import type { CodeModules } from "@shared/code/desktop-modules";
import { ignored } from "@shared/errors/ignored";

type Installer = Pick<CodeModules["daemon"], "cliPaths" | "installCli">;

/**
 * Updates an `orvane-ide` command that an earlier install added to the system, because the folder of the install may
 * have moved. Leaves a command of the standalone code application alone. Never rejects.
 */
export async function refreshInstalledCli(daemon: Installer, platform: string = process.platform): Promise<void> {
  if (platform !== "win32" && platform !== "darwin") return;
  try {
    const { installed, bundled } = daemon.cliPaths();
    const target = await installPathOf(installed, platform).catch(ignored("nothing is installed there yet"));
    if (!target || !/[\\/]orvane-code[\\/]bin[\\/]/i.test(target)) return;
    if (resolve(target) === resolve(bundled) || !existsSync(bundled)) return;
    await daemon.installCli();
    console.log("[code] re-pointed the orvane-ide command at this install");
  } catch (error) {
    console.warn("[code] could not refresh the orvane-ide command", error);
  }
}

async function installPathOf(command: string, platform: string): Promise<string | undefined> {
  if (platform === "darwin") return readlink(command);
  return /set "BUNDLED_CLI=([^"]+)"/.exec(await readFile(command, "utf8"))?.[1];
}
