import { showPanelView } from "@/lib/computer/panel-view";

/** The window event that the Files view listens to. */
export const OPEN_WORKSPACE_FILE_EVENT = "orvane:open-workspace-file";

let pending: string | null = null;

/**
 * Opens a file of the bot's computer. The Files view takes the pending path on mount, or gets the event if already
 * open.
 */
export function openWorkspaceFile(path: string): void {
  pending = path;
  showPanelView("computer");
  window.dispatchEvent(new CustomEvent(OPEN_WORKSPACE_FILE_EVENT, { detail: { path } }));
}

/** Returns and clears the pending path. The caller must open the file. */
export function takePendingWorkspaceFile(): string | null {
  const path = pending;
  pending = null;
  return path;
}
