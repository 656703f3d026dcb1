import { ignored } from "@shared/errors/ignored";
import { useEffect } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useDispatch } from "@/store";

interface ControlResponse {
  readonly held?: unknown;
  readonly helpReason?: string | null;
}

/** Hands a bot's computer back to the bot when the shell's window with its live desktop closes. */
export function useViewerRelease(): void {
  const dispatch = useDispatch();
  useEffect(
    () =>
      desktopBridge()?.zoravarViewer?.onState(({ open, contextId: botId }) => {
        if (open || !botId) return;
        const postToComputer = <Result>(action: string, json: object) =>
          fetchLocalApi<Result>(`/api/bots/${encodeURIComponent(botId)}/computer/${action}`, { method: "POST", json });
        postToComputer<ControlResponse>("control", { action: "release" }).then(
          ({ held, helpReason = null }) =>
            dispatch({ type: "computerControl", botId, held: held === true, helpReason }),
          ignored("the bot's own check notices that the user still holds the controls"),
        );
        postToComputer("viewer-close", {}).catch(ignored("the viewer ends by itself once its window is gone"));
      }),
    [dispatch],
  );
}
