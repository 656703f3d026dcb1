import { existsSync } from "node:fs";
import { join } from "node:path";
import type { FromWorker } from "@shared/this-pc/worker-messages";
import { z } from "zod";
import type { AppWindow } from "../host/app-window";
import type { Dialogs } from "../host/dialogs/dialogs";
import { openWithSystem, showInFileManager } from "../host/system";
import type { FolderPicker } from "../system/folder-picker";
import { privacyPage } from "../system/settings-pages";
import { askUser } from "./ask-user";
import { registerThisPcHandlers } from "./channels";
import { chromeExtensionFolder, clearChromeBridge, registerChromeNativeHost } from "./chrome-native";
import { ControlOverlay } from "./control-overlay/control-overlay";
import { overlayHelperFor } from "./control-overlay/overlay-helper";
import { findModelRouter } from "./fast-mode";
import { STOP_SHORTCUT, Supervisor, type SupervisorOptions } from "./supervisor";

const platformSettings = z.object({
  backendUrl: z.string().transform((url) => url.replace(/\/+$/, "")),
  webUrl: z.string(),
});

interface Dependencies
  extends Pick<SupervisorOptions, "dataFolder" | "isPackaged" | "secrets" | "shortcuts" | "desktop" | "appProcess"> {
  readonly appDir: string;
  /** The folder for helper programs, which are compiled on first use. */
  readonly helperFolder: string;
  readonly window: AppWindow;
  readonly dialogs: Dialogs;
  readonly folders: FolderPicker;
  readonly settings: Promise<object>;
}

export interface ThisPc {
  readonly supervisor: Supervisor;
  /** Starts the worker if this computer is paired. Call this once the app's page has loaded. */
  readonly start: () => Promise<void>;
  readonly shutdown: () => Promise<void>;
}

/** Creates the services that let bots work on this computer. Nothing runs until the user has connected the computer. */
export function createThisPc(dependencies: Dependencies): ThisPc {
  const { appDir, dataFolder, helperFolder, window, dialogs, folders, settings } = dependencies;
  const extensionFolder = chromeExtensionFolder(appDir);
  const bundledBrowsers = [appDir, dataFolder].map((folder) => join(folder, "ms-playwright")).find(existsSync) ?? null;
  const overlay = new ControlOverlay({
    openHelper: overlayHelperFor({
      platform: process.platform,
      folder: helperFolder,
      title: `Orvane controlling this screen — Stop (${STOP_SHORTCUT})`,
    }),
    onStop: () => void supervisor.halt("Stopped from the on-screen Stop button"),
    onChange: () => supervisor.broadcast(),
  });
  const ask = askUser(dialogs, () => window.bringForward());
  const supervisor: Supervisor = new Supervisor({
    ...dependencies,
    workerProgram: join(appDir, "dist/worker/main.js"),
    driverFolder: prebuiltDriverFolder(appDir),
    bundledBrowsers,
    extensionFolder,
    page: window.messages,
    router: () => findModelRouter(settings),
    async platform() {
      const { backendUrl, webUrl } = platformSettings.parse(await settings);
      return { tunnelUrl: `${backendUrl}/tunnel`, webUrl };
    },
    overlay,
    ask,
    offerMacPermissions: macPermissionOffer(dialogs),
  });
  registerThisPcHandlers(window.messages, { supervisor, folders, ask, showInFileManager, extensionFolder });
  return {
    supervisor,
    async start() {
      registerChromeNativeHost({ dataFolder, hostScript: join(appDir, "dist/chrome-host/main.js") });
      await supervisor.start();
    },
    async shutdown() {
      await supervisor.shutdown();
      clearChromeBridge(dataFolder);
    },
  };
}

/** Returns the folder of the desktop driver that a macOS release may include; null if there is none. */
function prebuiltDriverFolder(appDir: string): string | null {
  const folder = join(appDir, "dist/mac-driver");
  return process.platform === "darwin" && existsSync(join(folder, "orvane-desk")) ? folder : null;
}

/** Returns a function that offers once to open the system settings if macOS permissions are missing. */
export function macPermissionOffer(dialogs: Pick<Dialogs, "showMessage">): SupervisorOptions["offerMacPermissions"] {
  let isOffered = false;
  return async ({ screenRecording, accessibility }: Extract<FromWorker, { type: "permissions" }>) => {
    const word = (isGranted: boolean) => (isGranted ? "granted" : "MISSING");
    const states = `screen recording ${word(screenRecording)}, accessibility ${word(accessibility)}`;
    console.info(`[local-computer] macOS permissions: ${states}`);
    if (isOffered || (screenRecording && accessibility)) return;
    isOffered = true;
    const missing = [
      ...(screenRecording ? [] : ["• Screen Recording (screenshots and reading the screen)"]),
      ...(accessibility ? [] : ["• Accessibility (mouse, keyboard and app controls)"]),
    ];
    const advice =
      'Turn on "Orvane Zoravar" under System Settings › Privacy & Security for each, then come back — the next action ' +
      "picks it up. Without them the agent can still use files, commands and its own browser window.";
    const question = {
      title: "Orvane Zoravar",
      message: "Orvane needs permission to control this Mac",
      detail: ["Still missing:", ...missing, "", advice].join("\n"),
      buttons: ["Open System Settings", "Later"],
    };
    const answer = await dialogs.showMessage(question).catch(() => {
      isOffered = false; // The window has been closed while the app keeps running, so ask again later.
    });
    const page = privacyPage(screenRecording ? "accessibility" : "screen");
    if (answer !== "Open System Settings" || !page) return;
    await openWithSystem(page).catch(() =>
      dialogs.showMessage({ ...question, message: "System Settings didn't open", detail: advice, buttons: ["OK"] }),
    );
  };
}
