import { Zap } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { type MessageKey, translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { type KickLevel, kickThread } from "@/lib/threads/kick-thread";
import { Button, Tooltip } from "@/ui";
import { returnFocusOnUnmount } from "../column/thread-focus";

const RESULT_SHOWN_MS = 4000;

type KickState = "idle" | "kicking" | "failed" | KickLevel;

const LABELS: Readonly<Record<KickState, MessageKey>> = {
  idle: "kick.label",
  none: "kick.label",
  kicking: "kick.working",
  reconnect: "kick.reconnected",
  restart: "kick.restarted",
  failed: "kick.failed",
};

/** Reconnects or restarts a stuck thread, and briefly shows the result. */
export function KickButton({ botId, threadId }: { readonly botId: string; readonly threadId: string }) {
  const { isRunning, error, result, run, clearError, clearResult } = useAction<KickLevel>({
    title: translate("kick.failed"),
  });
  const state: KickState = isRunning ? "kicking" : error ? "failed" : (result ?? "idle");
  const clearOutcome = useEffectEvent(() => {
    clearError();
    clearResult();
  });
  useEffect(() => {
    if (state === "idle" || state === "kicking") return undefined;
    const timer = setTimeout(clearOutcome, RESULT_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [state]);
  const hint = translate("kick.hint");
  return (
    <Tooltip text={hint}>
      <Button
        ref={returnFocusOnUnmount}
        variant="plain"
        icon={<Zap className="size-3.5" />}
        busy={isRunning}
        aria-description={hint}
        data-testid="kick-button"
        onClick={() => void run(() => kickThread(botId, threadId))}
      >
        {translate(LABELS[state])}
      </Button>
    </Tooltip>
  );
}
