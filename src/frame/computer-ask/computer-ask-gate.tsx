import { Suspense, useEffect, useState } from "react";
import { setAppMode, useAppMode } from "@/lib/app-mode/app-mode";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError, showNotice } from "@/lib/notices/notices";
import { useAppStore, useDispatch } from "@/store";
import type { ComputerDecision } from "./computer-ask-dialog";

const ComputerAskDialog = lazy(async () => ({ default: (await import("./computer-ask-dialog")).ComputerAskDialog }));

/**
 * Shows bots' requests to use this computer, one at a time. While Code is visible, shows a notice instead: Code would
 * cover the dialog, which would still take the keyboard focus.
 */
export function ComputerAskGate() {
  const { ask, bot } = useAppStore(({ computerAsks: [first], bots }) => ({
    ask: first,
    bot: bots.find(({ id }) => id === first?.botId),
  }));
  const dispatch = useDispatch();
  const [answer, setAnswer] = useState<{ readonly id: string; readonly decision: ComputerDecision }>();
  const isCovered = useAppMode() === "code";
  const waitingBot = isCovered && ask ? ask.botName || translate("composer.busy.aBot") : undefined;
  useEffect(() => {
    if (waitingBot === undefined) return undefined;
    return showNotice({
      text: translate("announcer.waiting", { name: waitingBot }),
      action: { label: "Show", run: () => setAppMode("orvane") },
      shownMs: Number.POSITIVE_INFINITY,
    });
  }, [waitingBot]);
  if (!ask || isCovered) return null;
  const decided = answer?.id === ask.id ? answer.decision : undefined;

  async function decideRequest(id: string, decision: ComputerDecision) {
    if (decided) return;
    setAnswer({ id, decision });
    await sendDecision(id, decision);
    // The same request comes again if its decision did not reach the bot. It must then be answerable.
    setAnswer((current) => (current?.id === id ? undefined : current));
    dispatch({ type: "computerAskDone", id });
  }
  return (
    <Suspense>
      <ComputerAskDialog
        key={ask.id}
        ask={ask}
        bot={bot ?? { name: ask.botName, color: "" }}
        decided={decided}
        onDecide={(decision) => void decideRequest(ask.id, decision)}
      />
    </Suspense>
  );
}

/** Never rejects. The bot waits for the decision, so an error offers to send it again. */
async function sendDecision(id: string, decision: ComputerDecision): Promise<void> {
  const path = `/api/local-computer/asks/${encodeURIComponent(id)}`;
  await fetchLocalApi(path, { method: "POST", json: { decision } }).catch((error: unknown) =>
    showError(error, {
      title: translate(decision === "allow" ? "computerAsk.allow" : "computerAsk.deny"),
      action: { label: translate("common.tryAgain"), run: () => void sendDecision(id, decision) },
      shownMs: Number.POSITIVE_INFINITY,
    }),
  );
}
