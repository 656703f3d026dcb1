import { useEffect, useState, useSyncExternalStore } from "react";
import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import type { ChatMessage } from "@/lib/records/message";
import { dividerTarget } from "./divider-target";
import { readLastSeen, saveLastSeen } from "./last-seen";
import { DIVIDER_FADE_MS } from "./new-messages-divider";

/** A history that comes later than this is not told apart any more. */
const DIVIDER_SETTLE_MS = 15_000;
const DIVIDER_HOLD_MS = 1200;

export interface NewMessages {
  /** The first of them, while the line before it stands. */
  readonly id?: string;
  readonly isFading: boolean;
}

/**
 * Tells what is new in a thread since the person was last at its end, also in an earlier start of the app, until they
 * have caught up. For a component that lives as long as the thread is shown.
 */
export function useNewMessagesDivider(
  { threadId, busy }: { readonly threadId: string; readonly busy: boolean },
  transcript: readonly ChatMessage[],
  isFollowing: boolean,
): NewMessages {
  const [opened] = useState(() => ({ at: Date.now(), mark: readLastSeen(threadId) }));
  const [id, setId] = useState<string>();
  const [isSettled, setSettled] = useState(opened.mark === undefined);
  if (!isSettled) {
    const isLate = Date.now() - opened.at > DIVIDER_SETTLE_MS;
    const target = isLate ? undefined : dividerTarget(transcript, opened.mark, opened.at);
    // All rows of a reply bear the time at which it began, also those that come under the person's eyes.
    const isWatched = busy && transcript.some(({ id }) => id === opened.mark?.id);
    if (target) setId(target);
    if (target || isLate || isWatched) setSettled(true);
  }

  const last = transcript.at(-1);
  const isVisible = useIsPageVisible();
  const isSeen = isFollowing && isVisible;
  const [lastId, lastAt] = [last?.id, last?.at];
  useEffect(() => {
    if (isSeen && lastId !== undefined && lastAt !== undefined) saveLastSeen(threadId, { id: lastId, at: lastAt });
  }, [threadId, isSeen, lastId, lastAt]);

  const ownId = id === undefined ? undefined : transcript.findLast(isOwnUserMessage)?.id;
  const hasCaughtUp = useCaughtUp(id, ownId, isFollowing);
  const [state, setState] = useState<"stands" | "fades" | "gone">("stands");
  useEffect(() => {
    if (!hasCaughtUp) return undefined;
    const fades = prefersReducedMotion() ? 0 : DIVIDER_FADE_MS;
    const timers = [
      setTimeout(() => setState("fades"), DIVIDER_HOLD_MS),
      setTimeout(() => setState("gone"), DIVIDER_HOLD_MS + fades),
    ];
    return () => {
      for (const timer of timers) clearTimeout(timer);
    };
  }, [hasCaughtUp]);
  return state === "gone" ? { isFading: false } : { id, isFading: state === "fades" };
}

/** The person has written something, or left the end and come back to it. */
function useCaughtUp(id: string | undefined, ownId: string | undefined, isFollowing: boolean): boolean {
  const [record, setRecord] = useState<{ readonly id: string; readonly ownId?: string; readonly way: number }>();
  if (id === undefined) return false;
  if (record?.id !== id) {
    setRecord({ id, ownId, way: 0 });
    return false;
  }
  // To the end, away from it, and back.
  const isAtNextStep = isFollowing === (record.way % 2 === 0);
  if (record.way < 3 && isAtNextStep) setRecord({ ...record, way: record.way + 1 });
  return record.way === 3 || record.ownId !== ownId;
}

function useIsPageVisible(): boolean {
  return useSyncExternalStore(watchVisibility, () => document.visibilityState === "visible");
}

function watchVisibility(changed: () => void): () => void {
  document.addEventListener("visibilitychange", changed);
  return () => document.removeEventListener("visibilitychange", changed);
}
