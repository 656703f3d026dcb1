import { createContext, useContext } from "react";
import type { SidebarOverlay } from "./overlays/overlay";

/** The functions and state that the sidebar provides to its rows. */
export interface SidebarHost {
  /** Opens a picker or dialog, replacing any that is open. */
  readonly open: (overlay: SidebarOverlay) => void;
  /** Whether each bot is expanded, by bot id. Stored here because searching unmounts rows. */
  readonly unfoldedBots: Map<string, boolean>;
  /**
   * The id of a folder that the user has just created. It stays visible until the search text changes, even if it does
   * not match the search.
   */
  readonly newFolderId?: string | undefined;
}

export const SidebarContext = createContext<SidebarHost>({
  open: () => {},
  unfoldedBots: new Map(),
});

export function useSidebar(): SidebarHost {
  return useContext(SidebarContext);
}
