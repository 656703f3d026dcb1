import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = [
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
 * The Chromium-family browser to show the app in: the one that ORVANE_BROWSER names, else the first on PATH, else the
 * first in the system's usual places.
 */
export function findBrowser() {
  const named = process.env.ORVANE_BROWSER;
  if (named) return existsSync(named) ? named : undefined;
  return [...onPath(), ...usualPlaces()].find((file) => existsSync(file));
}

function onPath() {
  const ending = process.platform === "win32" ? ".exe" : "";
  const folders = (process.env.PATH ?? "").split(delimiter).filter(Boolean);
  return NAMES.flatMap((name) => folders.map((folder) => join(folder, name + ending)));
}

function usualPlaces() {
  if (process.platform === "darwin") return MAC_APPS.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
  if (process.platform !== "win32") return [];
  const roots = [process.env.PROGRAMFILES, process.env["PROGRAMFILES(X86)"], process.env.LOCALAPPDATA];
  return roots.flatMap((root) =>
    root
      ? [join(root, "Google/Chrome/Application/chrome.exe"), join(root, "Microsoft/Edge/Application/msedge.exe")]
      : [],
  );
}
