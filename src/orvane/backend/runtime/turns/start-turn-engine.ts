import { onThreadRemoved } from "../bots/announce";
import { keepGoingOnOpenPlan, notifyFinished } from "./guards/finished-turn";
import { closeLiveThread } from "./live-stream";
import { closeAllRequests } from "./requests/open-requests";
import { onTurnEnd } from "./turn";
import { followUnfinishedTurns } from "./unfinished-turns";

/** Does what follows from the end of a turn and from the end of a thread, until the answer is called. */
export function startTurnEngine(): () => void {
  const stops = [
    onTurnEnd(closeAllRequests),
    onTurnEnd((live, { ok }) => {
      if (!ok) return;
      notifyFinished(live);
      keepGoingOnOpenPlan(live);
    }),
    onThreadRemoved((_, threadId) => closeLiveThread(threadId)),
    followUnfinishedTurns(),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
