/** Events of the window that the computer panel listens to. */
export const PANEL_VIEW_EVENT = "orvane:panel-view";
export const OPEN_WORKSPACE_FILE_EVENT = "orvane:open-workspace-file";

let pending: string | null = null;

/**
 * Opens a file of the bot's computer. The Files view takes the pending path on mount, or gets the event if already
 * open.
 */
export function openWorkspaceFile(path: string): void {
  pending = path;
  window.dispatchEvent(new CustomEvent(PANEL_VIEW_EVENT, { detail: { view: "computer" } }));
  window.dispatchEvent(new CustomEvent(OPEN_WORKSPACE_FILE_EVENT, { detail: { path } }));
}

/** Returns and clears the pending path. The caller must open the file. */
export function takePendingWorkspaceFile(): string | null {
  const path = pending;
  pending = null;
  return path;
}
