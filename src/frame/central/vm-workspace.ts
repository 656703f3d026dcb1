import { createContext, useContext, useMemo, useState } from "react";
import { useAppStore, useDispatch } from "@/store";

export interface VmWorkspace {
  /**
   * The id of the bot whose chat is replaced by the workspace with two live desktops; undefined while the workspace is
   * closed.
   */
  readonly botId: string | undefined;
  open(botId: string): void;
  close(): void;
}

const CLOSED: VmWorkspace = { botId: undefined, open: () => {}, close: () => {} };

/** Provided by the main screen. */
export const VmWorkspaceContext = createContext(CLOSED);

export function useVmWorkspace(): VmWorkspace {
  return useContext(VmWorkspaceContext);
}

/**
 * The state of the workspace. The workspace closes when the user switches to another bot or page, and does not reopen
 * on return.
 */
export function useVmWorkspaceState(): VmWorkspace {
  const dispatch = useDispatch();
  const [botId, setBotId] = useState<string>();
  const isLeft = useAppStore(({ activeView, selectedId }) => activeView !== "chat" || selectedId !== botId);
  if (botId !== undefined && isLeft) setBotId(undefined);
  return useMemo(
    () => ({
      botId,
      open(id) {
        dispatch({ type: "toggleComputer", open: false });
        setBotId(id);
      },
      close: () => setBotId(undefined),
    }),
    [botId, dispatch],
  );
}
