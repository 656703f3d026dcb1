import { writeFile } from "node:fs/promises";
import { basename, dirname } from "node:path";
import type { AppInfo } from "@shared/bridge";
import { putUnderFreeName } from "../files/free-name";
import type { Dialogs } from "../host/dialogs/dialogs";
import type { PageMessages } from "../host/page-messages";
import { downloadsFolder } from "../host/system";

/** Registers the channel that saves a small diagnostics report for support. */
export function registerDiagnosticsHandler(page: PageMessages, dialogs: Dialogs, { info, browser }: About): void {
  page.handle("zoravar:export-diagnostics", async () => {
    const start = { folder: downloadsFolder(), name: "orvanebot-diagnostics.json" };
    const path = await dialogs.chooseFileToSave(start);
    if (!path) return null;
    const { productName, version, platform } = info;
    const report = { app: productName, version, platform, browser, when: new Date().toISOString() };
    return putUnderFreeName(dirname(path), basename(path), (free) =>
      writeFile(free, JSON.stringify(report, null, 2), { flag: "wx" }),
    );
  });
}

interface About {
  readonly info: AppInfo;
  /** The name and version of the window's browser. */
  readonly browser: string;
}
