import { existsSync } from "node:fs";
import { statfs } from "node:fs/promises";
import { isAbsolute } from "node:path";
import type { AppInfo } from "@shared/bridge";
import { reasonOf } from "@shared/errors/reason";
import type { AppWindow } from "../host/app-window";
import { openWithSystem, showInFileManager } from "../host/system";
import type { SingleWindowGuard } from "../window/single-window-guard";
import { capabilities } from "./capabilities";
import type { FolderPicker } from "./folder-picker";
import { privacyPage, storagePage } from "./settings-pages";

interface Dependencies {
  readonly info: AppInfo;
  readonly dataFolder: string;
  readonly folders: FolderPicker;
  readonly windowGuard: SingleWindowGuard;
}

/** Registers the channels for system information, permissions and opening things in other programs. */
export function registerComputerHandlers(
  window: AppWindow,
  { info, dataFolder, folders, windowGuard }: Dependencies,
): void {
  const page = window.messages;
  page.handle("orvane:app-info", () => info);
  page.handle("zoravar:capabilities", () => capabilities(info));
  page.handle("zoravar:disk-usage", () => diskUsage(dataFolder));
  page.handle("zoravar:open-storage-settings", () => openSettingsPage(storagePage()));
  page.handle("zoravar:open-external", (address) => windowGuard.openOutside(address));
  page.handle("zoravar:pick-folder", (start) => folders.choose(start));
  page.handle("zoravar:show-in-folder", async (path) => {
    if (typeof path !== "string" || !isAbsolute(path) || !existsSync(path)) return false;
    await showInFileManager(path);
    return true;
  });
  page.handle("perm:status", async () => ({ mic: await window.microphonePermission() }));
  page.handle("perm:request-mic", async () => {
    if (await window.requestMicrophone()) return true;
    await openSettingsPage(privacyPage("mic"));
    return false;
  });
  page.handle("perm:open-settings", (pane) => openSettingsPage(privacyPage(pane)));
}

async function diskUsage(folder: string): Promise<{ total: number; free: number } | null> {
  try {
    const { blocks, bavail, bsize } = await statfs(folder);
    return { total: blocks * bsize, free: bavail * bsize };
  } catch (error) {
    console.warn(`[orvane] the free space of ${folder} is unknown: ${reasonOf(error)}`);
    return null;
  }
}

async function openSettingsPage(address: string | undefined): Promise<boolean> {
  if (!address) return false;
  await openWithSystem(address);
  return true;
}
