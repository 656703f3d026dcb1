/** Events of the window that the computer panel listens to. */
export const PANEL_VIEW_EVENT = "orvane:panel-view";
export const OPEN_WORKSPACE_FILE_EVENT = "orvane:open-workspace-file";

let pending: string | null = null;

/** Shows a file of the bot's computer. The Files view takes the path when it opens, or hears it when it is open. */
export function openWorkspaceFile(path: string): void {
  pending = path;
  window.dispatchEvent(new CustomEvent(PANEL_VIEW_EVENT, { detail: { view: "computer" } }));
  window.dispatchEvent(new CustomEvent(OPEN_WORKSPACE_FILE_EVENT, { detail: { path } }));
}

/** The file that still waits to be shown. Whoever takes it shows it. */
export function takePendingWorkspaceFile(): string | null {
  const path = pending;
  pending = null;
  return path;
}
