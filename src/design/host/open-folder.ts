import { setAppMode } from "@/lib/app-mode/app-mode";
import { readStoredText, removeStored, writeStoredText } from "@/lib/storage/stored";
import { createStore } from "../model/store";

const LAST_FOLDER_KEY = "orvane.design.last-folder.v1";

/** The folder whose design is open; null on the landing. It outlives design mode's layer. */
export const openFolder = createStore<{ readonly folder: string | null }>({ folder: null });

/** Opens another folder, or with null the landing. The next run starts there too. */
export function setOpenFolder(folder: string | null): void {
  if (folder) writeStoredText(LAST_FOLDER_KEY, folder);
  else removeStored(LAST_FOLDER_KEY);
  openFolder.set({ folder });
}

export function lastOpenFolder(): string | undefined {
  return readStoredText(LAST_FOLDER_KEY) || undefined;
}

/** Brings a design on screen from anywhere in the app. */
export function showDesign(folder: string): void {
  setOpenFolder(folder);
  setAppMode("design");
}
