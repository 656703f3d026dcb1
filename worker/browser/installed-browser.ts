import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";
import { ToolError } from "../tools/tool";

interface KnownBrowser {
  readonly linux: readonly string[];
  readonly mac: string;
  readonly windows: string;
}

/** The Chromium-family browsers, by the ids of the user's default apps. */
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

/** Returns the user's default browser if it is of the Chromium family, else the one that shows the app, else any other. */
export function findBrowser(defaultBrowser: string | null): string {
  const { ORVANE_BROWSER } = process.env;
  const all = Object.values(BROWSERS).flatMap(locationsOf);
  const chosen = locationsOf(BROWSERS[defaultBrowser ?? ""]);
  const found = [...chosen, ...(ORVANE_BROWSER ? [ORVANE_BROWSER] : []), ...all].find((file) => existsSync(file));
  if (found) return found;
  throw new ToolError(
    "UNSUPPORTED",
    "This computer has no Chromium, Chrome, Edge or Brave. Ask the user to install one.",
  );
}

function locationsOf(browser: KnownBrowser | undefined): string[] {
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
