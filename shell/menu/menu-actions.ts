import { join } from "node:path";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import type { AppWindow } from "../host/app-window";
import { openWithSystem } from "../host/system";
import type { PageZoom } from "../window/page-zoom";
import type { MenuActions } from "./app-menu";

interface Options {
  readonly window: AppWindow;
  readonly reportFailure: (message: string, detail: string) => void;
  readonly zoom: PageZoom;
  readonly settings: Promise<object>;
  /** The folder of the built app, which contains the licences of its packages. */
  readonly distFolder: string;
  readonly openOutside: (address: string) => Promise<unknown>;
  readonly leaveCode: () => void;
  readonly openSettings: () => void;
  readonly close: () => Promise<void>;
  readonly quit: () => void;
}

const webSettings = z.object({ webUrl: z.string() });

export function menuActions(options: Options): MenuActions {
  const { window, reportFailure, zoom, settings, distFolder, openOutside, leaveCode, openSettings, close, quit } =
    options;
  /** Logs errors of an action, because nothing awaits menu items. */
  const run = (action: () => Promise<unknown>) => () => {
    action().catch((error) => console.warn(`[orvane menu] ${reasonOf(error)}`));
  };
  return {
    close: run(close),
    quit,
    openSettings() {
      leaveCode();
      openSettings();
    },
    press: (accelerator) => run(() => window.press(accelerator))(),
    reload: run(() => window.reload({ ignoreCache: false })),
    forceReload: run(() => window.reload({ ignoreCache: true })),
    openDeveloperTools: run(() => window.openDeveloperTools()),
    resetZoom: () => zoom.reset(),
    zoomIn: () => zoom.zoomIn(),
    zoomOut: () => zoom.zoomOut(),
    toggleFullScreen: run(async () =>
      window.setState((await window.readPlace()).state === "fullscreen" ? "normal" : "fullscreen"),
    ),
    minimize: run(() => window.setState("minimized")),
    openWebSite: run(async () => {
      const { webUrl } = webSettings.parse(await settings);
      await openOutside(webUrl).catch((error) =>
        reportFailure("The website could not be opened", `${error.message}. Its address is ${webUrl}`),
      );
    }),
    openNotices: run(async () => {
      const folder = join(distFolder, "third-party");
      await openWithSystem(folder).catch((error) =>
        reportFailure("The folder with the notices could not be opened", `${error.message}. The folder is ${folder}`),
      );
    }),
  };
}
