import { useSyncExternalStore } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { buildSetting } from "@/lib/settings/app-config";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const APP_MODE_KEY = "orvane.app-mode.v1";

/** Which of its three faces the app shows; "orvane" is the one with the bots. */
export type AppMode = "orvane" | "code" | "design";

let chosen: AppMode | undefined;
const listeners = new Set<() => void>();

export function useAppMode(): AppMode {
  return useSyncExternalStore(watch, currentAppMode);
}

/** A mode that this window cannot offer changes nothing. */
export function setAppMode(mode: AppMode): void {
  if (!isAvailable(mode)) return;
  if (currentAppMode() === "code" && mode !== "code") hideCodeWindow();
  chosen = mode;
  writeStoredText(APP_MODE_KEY, mode);
  for (const changed of listeners) changed();
}

/** A build may leave code mode out. */
export function codeModeAvailable(): boolean {
  if (buildSetting("codeMode", "1") === "0") return false;
  const bridge = desktopBridge();
  return bridge?.code !== undefined && !bridge.remoteClient?.active;
}

export function designModeAvailable(): boolean {
  const bridge = desktopBridge();
  return bridge?.design !== undefined && !bridge.remoteClient?.active;
}

export function anyExtraModeAvailable(): boolean {
  return codeModeAvailable() || designModeAvailable();
}

/** The mode changes whether or not the window could hide its part. */
function hideCodeWindow(): void {
  desktopBridge()
    ?.code?.hide?.()
    .catch(() => {});
}

function currentAppMode(): AppMode {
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

function watch(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}
