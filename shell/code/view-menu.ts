import type { EmbeddedPage } from "../host/embedded/embedded-page";

export interface ViewMenuItem {
  readonly label: string;
  readonly accelerator: string;
  readonly click: () => void;
}

interface Targets {
  readonly page: () => EmbeddedPage | undefined;
  readonly openDeveloperTools: () => void;
  readonly leave: () => void;
}

/** The zoom factor is this number raised to the zoom level. */
const ZOOM_STEP = 1.2;
const MAX_ZOOM_LEVEL = 5;

/** The View menu while code shows. The window has no menu bar, so the keys run the items; full screen is the browser's. */
export function viewMenuItems({ page, openDeveloperTools, leave }: Targets): readonly ViewMenuItem[] {
  let level = 0;
  const zoomTo = (wanted: number) => {
    level = Math.min(Math.max(wanted, -MAX_ZOOM_LEVEL), MAX_ZOOM_LEVEL);
    page()?.run(`document.documentElement.style.zoom = ${ZOOM_STEP ** level}`);
  };
  // Only files with a content hash in their name are cached, so both reloads do the same.
  const reload = () => {
    level = 0;
    page()?.run("location.reload()");
  };
  const toolsKey = process.platform === "darwin" ? "Alt+Cmd+I" : "Ctrl+Shift+I";
  return [
    { label: "Zoom In", accelerator: "CmdOrCtrl+=", click: () => zoomTo(level + 0.5) },
    { label: "Zoom Out", accelerator: "CmdOrCtrl+-", click: () => zoomTo(level - 0.5) },
    { label: "Actual Size", accelerator: "CmdOrCtrl+0", click: () => zoomTo(0) },
    { label: "Reload", accelerator: "CmdOrCtrl+R", click: reload },
    { label: "Force Reload", accelerator: "CmdOrCtrl+Shift+R", click: reload },
    { label: "Toggle Developer Tools", accelerator: toolsKey, click: openDeveloperTools },
    { label: "Back to Orvane", accelerator: "CmdOrCtrl+Shift+M", click: leave },
  ];
}
