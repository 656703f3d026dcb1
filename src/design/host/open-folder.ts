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

/** The events that show that the page still responds with the design open. */
const SIGNS_OF_LIFE = ["pointerdown", "keydown", "beforeunload"];

/** Shows a folder. This counts as a crash until the page responds to the user, because a design can freeze the page. */
export function showFolder(folder: string | null): void {
  if (!folder) forgetCrashes();
  else if (!openFolderStore.get().folder) writeStored(CRASHES_KEY, readCrashes() + 1);
  for (const sign of SIGNS_OF_LIFE) window.addEventListener(sign, forgetCrashes, { capture: true, once: true });
  openFolderStore.set({ folder });
}

/** Whether the page has crashed repeatedly with a design, so that opening it at each start would make the app unusable. */
export function hasCrashedRepeatedly(): boolean {
  return !openFolderStore.get().folder && readCrashes() >= MAX_CRASHES;
}

function readCrashes(): number {
  return readStored(CRASHES_KEY, z.number(), 0);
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
