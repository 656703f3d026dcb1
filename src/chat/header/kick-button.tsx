import { Zap } from "lucide-react";
import { useEffect, useState } from "react";
import { type MessageKey, translate } from "@/lib/language/translate";
import { type KickLevel, kickThread } from "@/lib/threads/kick-thread";
import { Button, Tooltip } from "@/ui";
import { leavesFocusToThread } from "../column/thread-focus";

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
  const [state, setState] = useState<KickState>("idle");
  useEffect(() => {
    if (state === "idle" || state === "kicking") return undefined;
    const timer = setTimeout(() => setState("idle"), RESULT_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [state]);
  function kick() {
    setState("kicking");
    kickThread(botId, threadId).then(setState, () => setState("failed"));
  }
  const hint = translate("kick.hint");
  return (
    <Tooltip text={hint}>
      <Button
        ref={leavesFocusToThread}
        variant="plain"
        icon={<Zap className="size-3.5" />}
        busy={state === "kicking"}
        aria-description={hint}
        data-testid="kick-button"
        onClick={kick}
      >
        {translate(LABELS[state])}
      </Button>
    </Tooltip>
  );
}
