import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const EXECUTABLES = [
  "chromium",
  "chromium-browser",
  "google-chrome-stable",
  "google-chrome",
  "chrome",
  "microsoft-edge",
  "msedge",
  "brave-browser",
];

const MAC_APPS = ["Chromium", "Google Chrome", "Microsoft Edge", "Brave Browser"];

/**
 * Returns the path of a Chromium-family browser: ORVANE_BROWSER if set, else the first on PATH, else the first in a
 * default install location.
 */
export function findBrowser() {
  const configured = process.env.ORVANE_BROWSER;
  if (configured) return existsSync(configured) ? configured : undefined;
  return [...pathCandidates(), ...installLocations()].find((file) => existsSync(file));
}

function pathCandidates() {
  const extension = process.platform === "win32" ? ".exe" : "";
  const folders = (process.env.PATH ?? "").split(delimiter).filter(Boolean);
  return EXECUTABLES.flatMap((name) => folders.map((folder) => join(folder, name + extension)));
}

function installLocations() {
  if (process.platform === "darwin") return MAC_APPS.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
  if (process.platform !== "win32") return [];
  const roots = [process.env.PROGRAMFILES, process.env["PROGRAMFILES(X86)"], process.env.LOCALAPPDATA];
  return roots.flatMap((root) =>
    root
      ? [join(root, "Google/Chrome/Application/chrome.exe"), join(root, "Microsoft/Edge/Application/msedge.exe")]
      : [],
  );
}
