import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { useEffect, useEffectEvent, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { pollInTurn } from "@/lib/polling/poll-in-turn";
import type { Bot } from "@/lib/records/bot";

const IDLE_PAUSE_MS = 30_000;
const BUSY_PAUSE_MS = 3000;
const FAILED_PAUSE_MS = 5000;

/**
 * The picture of the Local VM's screen, refreshed while `isWatched`. `onFailure` is called for the first failure only.
 */
export function useVmScreen(
  { id, threadId, busy }: Bot,
  isWatched: boolean,
  onFailure: (message: string) => void,
): string | undefined {
  const [image, setImage] = useState<string>();
  const reportFailure = useEffectEvent(onFailure);
  useEffect(() => {
    if (!isWatched) return undefined;
    let hasFailed = false;
    const path = `/api/bots/${encodeURIComponent(id)}/local-computer/screenshot?threadId=${encodeURIComponent(threadId)}`;
    return pollInTurn(async (signal) => {
      try {
        const response = await fetchLocalApi<{ readonly image?: unknown }>(path, { method: "POST", signal });
        if (!signal.aborted && typeof response.image === "string") setImage(response.image);
        return busy ? BUSY_PAUSE_MS : IDLE_PAUSE_MS;
      } catch (error) {
        if (!signal.aborted && !hasFailed) reportFailure(reasonOf(error));
        hasFailed = true;
        return FAILED_PAUSE_MS;
      }
    });
  }, [id, threadId, busy, isWatched]);
  return image;
}

/**
 * The picture of this computer's own screen, refreshed while `isWatched`, and the number of consecutive attempts that
 * returned no picture.
 */
export function useLocalScreen({ id, threadId, busy }: Bot, isWatched: boolean) {
  const [image, setImage] = useState<string>();
  const [misses, setMisses] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the count starts anew for another thread
  useEffect(() => {
    const screenFrame = desktopBridge()?.screenFrame;
    if (!isWatched || !screenFrame) return undefined;
    setMisses(0);
    return pollInTurn(async (signal) => {
      const frame = await screenFrame().catch(ignored("the frame counts as missed below"));
      if (signal.aborted) return 0;
      if (typeof frame === "string" && frame) {
        setImage(frame);
        setMisses(0);
      } else setMisses((count) => count + 1);
      return busy ? BUSY_PAUSE_MS : IDLE_PAUSE_MS;
    });
  }, [id, threadId, busy, isWatched]);
  return { image, misses };
}
