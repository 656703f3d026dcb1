import { ignored } from "@shared/errors/ignored";
import { useSyncExternalStore } from "react";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { Observable } from "@/lib/observable/observable";
import { buildSetting } from "@/lib/settings/app-config";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const APP_MODE_KEY = "orvane.app-mode.v1";

/** The app's top-level mode; "orvane" is the bots UI. */
export type AppMode = "orvane" | "code" | "design";

export const APP_MODE_LABELS: Readonly<Record<AppMode, string>> = { orvane: "Orvane", code: "Code", design: "Design" };

/** Each window keeps the mode that was stored when it opened, until its user chooses another one. */
const choice = new Observable({ mode: storedMode() });

export const subscribeToAppMode = choice.subscribe;

export function useAppMode(): AppMode {
  return useSyncExternalStore(subscribeToAppMode, currentAppMode);
}

/** Ignores a mode that is not available in this window. */
export function setAppMode(mode: AppMode): void {
  if (!isAvailable(mode)) return;
  if (currentAppMode() === "code" && mode !== "code") hideCodeWindow();
  writeStoredText(APP_MODE_KEY, mode);
  choice.change({ mode });
}

/** Code mode needs a local desktop window, and a build setting can disable it. */
export function codeModeAvailable(): boolean {
  if (buildSetting("codeMode", "1") === "0") return false;
  return desktopBridge()?.code !== undefined && !isRemoteClient();
}

export function designModeAvailable(): boolean {
  return desktopBridge()?.design !== undefined && !isRemoteClient();
}

export function anyExtraModeAvailable(): boolean {
  return codeModeAvailable() || designModeAvailable();
}

export function availableAppModes(): AppMode[] {
  return (["orvane", "code", "design"] as const).filter(isAvailable);
}

function hideCodeWindow(): void {
  desktopBridge()?.code?.hide?.().catch(ignored("the mode changes anyway"));
}

export function currentAppMode(): AppMode {
  const { mode } = choice.get();
  return isAvailable(mode) ? mode : "orvane";
}

function storedMode(): AppMode {
  const stored = readStoredText(APP_MODE_KEY);
  return stored === "code" || stored === "design" ? stored : "orvane";
}

function isAvailable(mode: AppMode): boolean {
  if (mode === "code") return codeModeAvailable();
  return mode === "orvane" || designModeAvailable();
}
