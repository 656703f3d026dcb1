import { readStoredText, writeStoredText } from "@/lib/storage/stored";

export const PANEL_MIN_WIDTH = 360;
/** The minimum width of the conversation beside a docked panel. */
const PANEL_RESERVED_WIDTH = 440;
const PANEL_DEFAULT_WIDTH = 400;
const LARGEST_STORED_WIDTH = 4000;
const PANEL_WIDTH_KEY = "vym-computer-panel-width";

export function readPanelWidth(): number {
  const width = Number(readStoredText(PANEL_WIDTH_KEY));
  return width >= PANEL_MIN_WIDTH && width <= LARGEST_STORED_WIDTH ? width : PANEL_DEFAULT_WIDTH;
}

export function storePanelWidth(width: number): void {
  writeStoredText(PANEL_WIDTH_KEY, String(width));
}

/**
 * The maximum width of a docked panel, and whether docking is possible. `availableWidth` is the window's width without
 * the sidebar.
 */
export function dockingLimits(availableWidth: number): { maxWidth: number; canDock: boolean } {
  const spare = Math.floor(availableWidth - PANEL_RESERVED_WIDTH);
  return { maxWidth: Math.max(PANEL_MIN_WIDTH, spare), canDock: spare >= PANEL_MIN_WIDTH };
}
