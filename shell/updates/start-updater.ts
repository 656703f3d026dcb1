import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { RELEASE } from "@shared/start/release";
import { z } from "zod";
import type { PageMessages } from "../host/page-messages";
import { type StagedUpdate, Updater } from "./updater";

const CHECK_ON_LAUNCH_MS = 30_000;
const CHECK_EVERY_MS = 6 * 60 * 60 * 1000;

const platformSettings = z.object({ webUrl: z.string() }).catch({ webUrl: "" });

interface Folders {
  /** The `dist/page` of this copy of the app. */
  readonly page: string;
  readonly data: string;
}

/** Creates the updater of this copy of the app. */
export function createUpdater({ page, data }: Folders, settings: Promise<object>, quit: () => void): Updater {
  const installFolder = resolve(page, "../..");
  return new Updater({
    release: RELEASE,
    isStoreBuild: process.platform === "win32" && /\\WindowsApps\\/i.test(installFolder),
    installFolder,
    feed: settings.then(
      (known) => process.env.ORVANE_ZORAVAR_UPDATE_URL || `${platformSettings.parse(known).webUrl}/zoravar/updates`,
    ),
    lastError: takeErrorOfLastUpdate(data),
    quit,
  });
}

/**
 * Call this when the app quits. Returns a downloaded update, which is then installed. If it cannot be unpacked, the
 * next start shows why.
 */
export async function stageUpdateForQuit(
  updater: Pick<Updater, "state" | "updateInstallsOnQuit" | "stageForQuit">,
  dataFolder: string,
): Promise<StagedUpdate | undefined> {
  if (!updater.updateInstallsOnQuit()) return undefined;
  const staged = await updater.stageForQuit();
  if (!staged) writeFileSync(errorFile(dataFolder), `The update could not be installed (${updater.state.message}).`);
  return staged;
}

/** The file with the reason why the last update was not installed. The start script writes it too. */
const errorFile = (dataFolder: string) => join(dataFolder, "update-error.txt");

function takeErrorOfLastUpdate(dataFolder: string): string | undefined {
  const file = errorFile(dataFolder);
  try {
    return readFileSync(file, "utf8");
  } catch {
    return undefined;
  } finally {
    rmSync(file, { force: true });
  }
}

interface InstallSteps {
  /** Asks the user for confirmation if necessary. Resolves to whether the app may quit. */
  readonly mayQuit: () => Promise<boolean>;
  /** Stops all programs that run from the installed copy. */
  readonly prepare: () => Promise<void>;
}

/** Connects the updater to the page. In an installed copy, also starts the scheduled checks. */
export function startUpdater(page: PageMessages, updater: Updater, { mayQuit, prepare }: InstallSteps): void {
  page.handle("update:get-state", () => updater.state);
  page.handle("update:check", () => updater.check());
  page.handle("update:download", () => updater.download());
  page.handle("update:install", async () => {
    if (!(await mayQuit())) throw new Error("The update is installed when the app quits");
    await updater.install(prepare);
  });
  updater.onState((state) => page.send("update:state", state));
  if (!updater.isSelfUpdating) return;
  setTimeout(() => updater.check(), CHECK_ON_LAUNCH_MS).unref();
  setInterval(() => updater.check(), CHECK_EVERY_MS).unref();
}
