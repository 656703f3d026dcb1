import { existsSync, readdirSync } from "node:fs";
import { delimiter, join } from "node:path";
import { ToolError } from "../tools/tool";

interface KnownBrowser {
  readonly linux: readonly string[];
  readonly mac: string;
  readonly windows: string;
}

/** Chromium-family browsers, by the ids used in the user's default apps. */
const BROWSERS: Readonly<Record<string, KnownBrowser>> = {
  chrome: {
    linux: ["google-chrome", "google-chrome-stable"],
    mac: "Google Chrome",
    windows: "Google/Chrome/Application/chrome.exe",
  },
  chromium: { linux: ["chromium", "chromium-browser"], mac: "Chromium", windows: "Chromium/Application/chrome.exe" },
  edge: { linux: ["microsoft-edge"], mac: "Microsoft Edge", windows: "Microsoft/Edge/Application/msedge.exe" },
  brave: {
    linux: ["brave-browser"],
    mac: "Brave Browser",
    windows: "BraveSoftware/Brave-Browser/Application/brave.exe",
  },
};

/** Paths of the executable within a browser folder that is bundled with the app. */
const BUNDLED = ["chrome-linux/chrome", "chrome-win/chrome.exe", "chrome-mac/Chromium.app/Contents/MacOS/Chromium"];

/**
 * Returns the user's default browser if it belongs to the Chromium family, otherwise the browser that runs the app, any
 * other installed one, or one from the folder `bundled`.
 */
export function findBrowser(defaultBrowser: string | null, bundled: string | null): string {
  const { ORVANE_BROWSER } = process.env;
  const all = Object.values(BROWSERS).flatMap(listLocations);
  const chosen = listLocations(BROWSERS[defaultBrowser ?? ""]);
  const installed = [...chosen, ...(ORVANE_BROWSER ? [ORVANE_BROWSER] : []), ...all].find((file) => existsSync(file));
  if (installed) return installed;
  const folders = bundled && existsSync(bundled) ? readdirSync(bundled).filter((name) => /^chromium-/.test(name)) : [];
  const own = folders
    .flatMap((name) => BUNDLED.map((file) => join(bundled ?? "", name, file)))
    .find((file) => existsSync(file));
  if (own) return own;
  throw new ToolError(
    "UNSUPPORTED",
    "This computer has no Chromium, Chrome, Edge or Brave. Ask the user to install one.",
  );
}

function listLocations(browser: KnownBrowser | undefined): string[] {
  if (!browser) return [];
  if (process.platform === "darwin") {
    const apps = ["/Applications", join(process.env.HOME ?? "", "Applications")];
    return apps.map((folder) => join(folder, `${browser.mac}.app/Contents/MacOS/${browser.mac}`));
  }
  if (process.platform === "win32") {
    const roots = [process.env["ProgramFiles(x86)"], process.env.ProgramFiles, process.env.LOCALAPPDATA];
    return roots.flatMap((root) => (root ? [join(root, browser.windows)] : []));
  }
  const folders = (process.env.PATH ?? "").split(delimiter).filter(Boolean);
  return browser.linux.flatMap((name) => folders.map((folder) => join(folder, name)));
}
