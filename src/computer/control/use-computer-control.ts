import { ignored } from "@shared/errors/ignored";
import { useCallback, useEffect } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { ComputerControlState } from "@/lib/records/computer";
import { useAppStore, useDispatch } from "@/store";
import { type ControlAction, type ControlSnapshot, readControlSnapshot, switchComputerControl } from "./switch-control";

const NOBODY: ComputerControlState = { held: false, helpReason: null };

/** Who controls a bot's computer, and the actions that change it. The store keeps the state up to date. */
export function useComputerControl(botId: string) {
  const dispatch = useDispatch();
  const control = useAppStore(({ computerControl }) => computerControl[botId] ?? NOBODY);

  const request = useCallback(
    async (action?: ControlAction): Promise<ControlSnapshot> => {
      const path = `/api/bots/${encodeURIComponent(botId)}/computer/control`;
      const response = await fetchLocalApi(path, action && { method: "POST", json: { action } });
      const snapshot = readControlSnapshot(response);
      dispatch({ type: "computerControl", botId, ...snapshot });
      return snapshot;
    },
    [botId, dispatch],
  );
  useEffect(() => {
    request().catch(ignored("the controls then count as free, and taking them reads the state again"));
  }, [request]);

  /** Rejects if the backend does not confirm the change. */
  const change = useCallback(
    (action: ControlAction) =>
      switchComputerControl({
        action,
        syncNativeBrowser: true,
        requestControl: request,
        setNativeBrowserControl: async () => true,
      }),
    [request],
  );
  return { ...control, change };
}
