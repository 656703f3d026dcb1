import { showPanelView } from "@/lib/computer/panel-view";

/** The window event that tells the Files view to open a file. */
export const OPEN_WORKSPACE_FILE_EVENT = "orvane:open-workspace-file";

let pending: string | null = null;

/**
 * Opens a file of the bot's computer in the Files view. The view reads the pending path on mount, or receives the event
 * if it is already open.
 */
export function openWorkspaceFile(path: string): void {
  pending = path;
  showPanelView("computer");
  window.dispatchEvent(new CustomEvent(OPEN_WORKSPACE_FILE_EVENT, { detail: { path } }));
}

/** Returns the pending path and clears it. The caller must open the file. */
export function takePendingWorkspaceFile(): string | null {
  const path = pending;
  pending = null;
  return path;
}
