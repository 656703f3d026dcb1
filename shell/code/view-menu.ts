import type { EmbeddedPage } from "../host/embedded/embedded-page";
import type { Menu } from "../host/menu-bar/menu";

interface Targets {
  readonly page: () => EmbeddedPage | undefined;
  readonly openDeveloperTools: () => void;
  readonly toggleFullScreen: () => void;
  /** Resets the window's zoom, which Orvane's View menu and the mouse wheel change. It also applies to Code. */
  readonly resetZoom: () => void;
  readonly leave: () => void;
}

/** The zoom factor is this number raised to the zoom level. */
const ZOOM_STEP = 1.2;
const MAX_ZOOM_LEVEL = 5;

/** Returns the items of the View menu while Code is visible. */
export function viewMenuItems({
  page,
  openDeveloperTools,
  toggleFullScreen,
  resetZoom,
  leave,
}: Targets): Menu["items"] {
  let level = 0;
  const zoomTo = (wanted: number) => {
    level = Math.min(Math.max(wanted, -MAX_ZOOM_LEVEL), MAX_ZOOM_LEVEL);
    page()?.run(`document.documentElement.style.zoom = ${ZOOM_STEP ** level}`);
  };
  // A normal reload suffices for "Force Reload" too: only files with a content hash in their name are cached.
  const reload = () => {
    level = 0;
    page()?.run("location.reload()");
  };
  const isMac = process.platform === "darwin";
  const toolsKey = isMac ? "Alt+CmdOrCtrl+I" : "CmdOrCtrl+Shift+I";
  const fullScreenKey = isMac ? "Ctrl+CmdOrCtrl+F" : "F11";
  return [
    {
      label: "Zoom In",
      accelerator: "CmdOrCtrl+=",
      alternatives: ["CmdOrCtrl+Plus"],
      click: () => zoomTo(level + 0.5),
    },
    {
      label: "Zoom Out",
      accelerator: "CmdOrCtrl+-",
      alternatives: ["CmdOrCtrl+Shift+_"],
      click: () => zoomTo(level - 0.5),
    },
    {
      label: "Actual Size",
      accelerator: "CmdOrCtrl+0",
      click() {
        zoomTo(0);
        resetZoom();
      },
    },
    "separator",
    { label: "Reload", accelerator: "CmdOrCtrl+R", click: reload },
    { label: "Force Reload", accelerator: "CmdOrCtrl+Shift+R", click: reload },
    { label: "Toggle Developer Tools", accelerator: toolsKey, click: openDeveloperTools },
    "separator",
    { label: "Full Screen", accelerator: fullScreenKey, isHandledElsewhere: true, click: toggleFullScreen },
    "separator",
    { label: "Back to Orvane", accelerator: "CmdOrCtrl+Shift+M", click: leave },
  ];
}
