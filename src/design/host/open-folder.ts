import { setAppMode } from "@/lib/app-mode/app-mode";
import { readStoredText, removeStored, writeStoredText } from "@/lib/storage/stored";
import { createStore } from "../model/store";

const LAST_FOLDER_KEY = "orvane.design.last-folder.v1";

/** The folder of the open design; null on the landing page. The value is kept while another mode is shown. */
export const openFolderStore = createStore<{ readonly folder: string | null }>({ folder: null });

/** Opens a folder, or the landing page if it is null. Design mode also starts with it next time. */
export function setOpenFolder(folder: string | null): void {
  if (folder) writeStoredText(LAST_FOLDER_KEY, folder);
  else removeStored(LAST_FOLDER_KEY);
  openFolderStore.set({ folder });
}

export function lastOpenFolder(): string | undefined {
  return readStoredText(LAST_FOLDER_KEY) || undefined;
}

/** Switches to design mode and opens a design, from anywhere in the app. */
export function showDesign(folder: string): void {
  setOpenFolder(folder);
  setAppMode("design");
}
