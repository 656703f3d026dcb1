import { createContext, useContext } from "react";
import type { SidebarNotice } from "./archive/archive-bots";
import type { SidebarOverlay } from "./overlays/overlay";

/** What the rows of the sidebar ask of it. */
export interface SidebarHost {
  /** Opens a picker or dialog in the place of the one that is open. */
  readonly open: (overlay: SidebarOverlay) => void;
  /** Says how it went once the work has ended, or why it failed. */
  readonly report: (work: Promise<SidebarNotice | undefined>) => void;
  /** Something has been chosen: the phone turns to the chat. */
  readonly showChat: () => void;
  /** Which bots show their threads. Rows come and go with a search, and find themselves as they were. */
  readonly unfoldedBots: Map<string, boolean>;
}

export const SidebarContext = createContext<SidebarHost>({
  open: () => {},
  report: () => {},
  showChat: () => {},
  unfoldedBots: new Map(),
});

export function useSidebar(): SidebarHost {
  return useContext(SidebarContext);
}
