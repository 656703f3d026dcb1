import { type OverlayName, openOverlayOf } from "@/lib/overlays/open-overlay";
import type { AppAction, useStore } from "@/store";

const CLOSING: Readonly<Record<OverlayName, AppAction>> = {
  newBot: { type: "toggleNewBot", open: false },
  shortcuts: { type: "toggleShortcuts", open: false },
  plugins: { type: "togglePlugins", open: false },
  appSettings: { type: "toggleAppSettings", open: false },
  botSettings: { type: "toggleSettings", open: false },
  computer: { type: "toggleComputer", open: false },
  inspector: { type: "toggleInspector", open: false },
};

/** Closes the topmost of the app's large overlays. Returns false if none is open. */
export function closeOpenOverlay({ state, dispatch }: ReturnType<typeof useStore>): boolean {
  const overlay = openOverlayOf(state());
  if (overlay) dispatch(CLOSING[overlay]);
  return overlay !== null;
}
