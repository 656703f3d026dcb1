import { onThreadRemoved } from "../bots/announce";
import { keepGoingOnOpenPlan, notifyFinished } from "./guards/finished-turn";
import { closeLiveThread } from "./live-stream";
import { closeAllRequests } from "./requests/open-requests";
import { resumeFollowing } from "./resume-following";
import { onTurnEnd } from "./turn";

/**
 * Does what follows from the end of a turn and from the end of a thread, and goes on following what was at work in the
 * last page, until the answer is called.
 */
export function startTurnEngine(): () => void {
  const stops = [
    onTurnEnd(closeAllRequests),
    onTurnEnd((live, { ok }) => {
      if (!ok) return;
      notifyFinished(live);
      keepGoingOnOpenPlan(live);
    }),
    onThreadRemoved((_, threadId) => closeLiveThread(threadId)),
    resumeFollowing(),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
