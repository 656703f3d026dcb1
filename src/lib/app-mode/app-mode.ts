import { ignored } from "@shared/errors/ignored";
import { useSyncExternalStore } from "react";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { buildSetting } from "@/lib/settings/app-config";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const APP_MODE_KEY = "orvane.app-mode.v1";

/** The app's top-level mode; "orvane" is the bots UI. */
export type AppMode = "orvane" | "code" | "design";

export const APP_MODE_LABELS: Readonly<Record<AppMode, string>> = { orvane: "Orvane", code: "Code", design: "Design" };

let chosen: AppMode | undefined;
const listeners = new Set<() => void>();

export function useAppMode(): AppMode {
  return useSyncExternalStore(subscribeToAppMode, currentAppMode);
}

/** Ignores a mode that is not available in this window. */
export function setAppMode(mode: AppMode): void {
  if (!isAvailable(mode)) return;
  if (currentAppMode() === "code" && mode !== "code") hideCodeWindow();
  chosen = mode;
  writeStoredText(APP_MODE_KEY, mode);
  for (const changed of listeners) changed();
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
  chosen ??= storedMode();
  return isAvailable(chosen) ? chosen : "orvane";
}

function storedMode(): AppMode {
  const stored = readStoredText(APP_MODE_KEY);
  return stored === "code" || stored === "design" ? stored : "orvane";
}

function isAvailable(mode: AppMode): boolean {
  if (mode === "code") return codeModeAvailable();
  return mode === "orvane" || designModeAvailable();
}

export function subscribeToAppMode(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}
