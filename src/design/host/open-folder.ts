import { z } from "zod";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { readStored, readStoredText, removeStored, writeStored, writeStoredText } from "@/lib/storage/stored";
import { createStore } from "../model/store";

const LAST_FOLDER_KEY = "orvane.design.last-folder.v1";
const CRASHES_KEY = "orvane.design.crashes.v1";
const MAX_CRASHES = 2;

/** The folder of the open design; null on the landing page. The value is kept while another mode is shown. */
export const openFolderStore = createStore<{ readonly folder: string | null }>({ folder: null });

/** Opens a folder, or the landing page if it is null. Design mode also starts with it next time. */
export function setOpenFolder(folder: string | null): void {
  if (folder) writeStoredText(LAST_FOLDER_KEY, folder);
  else removeStored(LAST_FOLDER_KEY);
  showFolder(folder);
}

/**
 * The time after the first input at which an open design counts as harmless. A harmful one freezes the page when its
 * images are rendered. That is seconds after the editor appears, so the user may already have clicked.
 */
const PROOF_MS = 10_000;

/**
 * Shows a folder. Because a design can freeze the page, this counts as a crash until the page closes normally, or still
 * responds `PROOF_MS` after the first input.
 */
export function showFolder(folder: string | null): void {
  if (!folder) forgetCrashes();
  else if (!openFolderStore.get().folder) writeStored(CRASHES_KEY, readCrashes() + 1);
  window.addEventListener("beforeunload", forgetCrashes, { capture: true, once: true });
  for (const input of ["pointerdown", "keydown"]) {
    window.addEventListener(input, forgetCrashesLater, { capture: true, once: true });
  }
  openFolderStore.set({ folder });
}

/**
 * Whether the page has crashed repeatedly with a design, so that opening it at each start would make the app unusable.
 */
export function hasCrashedRepeatedly(): boolean {
  return !openFolderStore.get().folder && readCrashes() >= MAX_CRASHES;
}

function readCrashes(): number {
  return readStored(CRASHES_KEY, z.number(), 0);
}

function forgetCrashesLater(): void {
  setTimeout(forgetCrashes, PROOF_MS);
}

function forgetCrashes(): void {
  removeStored(CRASHES_KEY);
}

export function lastOpenFolder(): string | undefined {
  return readStoredText(LAST_FOLDER_KEY) || undefined;
}

/** Switches to design mode and opens a design, from anywhere in the app. */
export function showDesign(folder: string): void {
  setOpenFolder(folder);
  setAppMode("design");
}
