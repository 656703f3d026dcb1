import { constants, mkdirSync, rmSync } from "node:fs";
import { copyFile, link, rm } from "node:fs/promises";
import { join } from "node:path";
import { ignored } from "@shared/errors/ignored";
import type { DevTools } from "../host/devtools";
import { putUnderFreeName } from "./free-name";

interface DownloadOptions {
  readonly draftFolder: string;
  readonly folder: string;
  /** Called when a download was saved. The app must show this itself, because its window has no browser toolbar. */
  readonly reportSaved: (path: string) => void;
  readonly reportFailure: (name: string, reason: string) => void;
}

/**
 * Saves downloads to the user's folder without a dialog. The browser writes to a staging folder first, so that a
 * partial download is never visible and no file is overwritten.
 */
export async function receiveDownloads(
  devtools: DevTools,
  { draftFolder, folder, reportSaved, reportFailure }: DownloadOptions,
): Promise<void> {
  rmSync(draftFolder, { recursive: true, force: true });
  mkdirSync(draftFolder, { recursive: true, mode: 0o700 });
  const names = new Map<string, string>();
  devtools.on("Browser.downloadWillBegin", ({ guid, suggestedFilename }) => names.set(guid, suggestedFilename));
  devtools.on("Browser.downloadProgress", ({ guid, state, filePath }) => {
    const name = names.get(guid);
    if (state === "inProgress" || name === undefined) return;
    names.delete(guid);
    if (state === "canceled") reportFailure(name, "The download was cut off. Try again.");
    else {
      moveInto(folder, name, filePath ?? join(draftFolder, guid)).then(reportSaved, (error) =>
        reportFailure(name, `It can't be written to ${folder}: ${error.message}`),
      );
    }
  });
  const behavior = { behavior: "allowAndName", downloadPath: draftFolder, eventsEnabled: true } as const;
  await devtools.send("Browser.setDownloadBehavior", behavior);
}

async function moveInto(folder: string, name: string, draft: string): Promise<string> {
  mkdirSync(folder, { recursive: true });
  const saved = await putUnderFreeName(folder, name || "download", async (path) => {
    try {
      await link(draft, path);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === "EEXIST") throw error;
      // Hard links fail across disks and on some file systems.
      await copyFile(draft, path, constants.COPYFILE_EXCL);
    }
  });
  await rm(draft, { force: true }).catch(ignored("the next start removes it"));
  return saved;
}
