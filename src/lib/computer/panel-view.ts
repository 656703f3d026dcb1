import { readStoredText, writeStoredText } from "@/lib/storage/stored";

/** The tabs of the computer panel, in order. */
export const PANEL_VIEWS = ["live", "computer", "routines", "android", "browser", "terminal"] as const;

export type PanelView = (typeof PANEL_VIEWS)[number];

const PANEL_VIEW_EVENT = "orvane:panel-view";

const WATCH_EVENT = "orvane:watch";
const PANEL_VIEW_KEY = "vym-computer-panel-view";

export function readPanelView(botId: string): PanelView {
  return parsePanelView(readStoredText(`${PANEL_VIEW_KEY}:${botId}`)) ?? "computer";
}

export function storePanelView(botId: string, view: PanelView): void {
  writeStoredText(`${PANEL_VIEW_KEY}:${botId}`, view);
}

/** Switches the open computer panel to a tab. Does nothing while the panel is closed. */
export function showPanelView(view: PanelView): void {
  window.dispatchEvent(new CustomEvent(PANEL_VIEW_EVENT, { detail: { view } }));
}

/** Selects the Live tab of a bot's computer panel, whether the panel is open or about to open. */
export function selectLiveView(botId: string): void {
  storePanelView(botId, "live");
  window.dispatchEvent(new Event(WATCH_EVENT));
}

export function onPanelViewRequest(listener: (view: PanelView) => void): () => void {
  const handleRequest = (event: Event) => {
    const view = event instanceof CustomEvent && parsePanelView(event.detail?.view);
    if (view) listener(view);
  };
  const listening = new AbortController();
  window.addEventListener(PANEL_VIEW_EVENT, handleRequest, { signal: listening.signal });
  window.addEventListener(WATCH_EVENT, () => listener("live"), { signal: listening.signal });
  return () => listening.abort();
}

function parsePanelView(value: unknown): PanelView | undefined {
  return PANEL_VIEWS.find((view) => view === value);
}
