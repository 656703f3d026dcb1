import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAppStore, useDispatch } from "@/store";
import { ComputerAskDialog, type ComputerDecision } from "./computer-ask-dialog";

/** Shows bots' requests to use this computer, one at a time. */
export function ComputerAskGate() {
  const { ask, bot } = useAppStore(({ computerAsks: [first], bots }) => ({
    ask: first,
    bot: bots.find(({ id }) => id === first?.botId),
  }));
  const dispatch = useDispatch();
  const [answer, setAnswer] = useState<{ readonly id: string; readonly decision: ComputerDecision }>();
  if (!ask) return null;
  const decided = answer?.id === ask.id ? answer.decision : undefined;

  async function decide(id: string, decision: ComputerDecision) {
    if (decided) return;
    setAnswer({ id, decision });
    try {
      await fetchLocalApi(`/api/local-computer/asks/${encodeURIComponent(id)}`, { method: "POST", json: { decision } });
    } catch (error) {
      dispatch({ type: "error", message: reasonOf(error) });
    }
    dispatch({ type: "computerAskDone", id });
  }
  return (
    <ComputerAskDialog
      key={ask.id}
      ask={ask}
      bot={bot ?? { name: ask.botName, color: "" }}
      decided={decided}
      onDecide={(decision) => void decide(ask.id, decision)}
    />
  );
}
