import { useEffect, useEffectEvent, useState } from "react";
import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import { useDocumentVisible } from "@/lib/page-visibility/page-visibility";
import type { ChatMessage } from "@/lib/records/message";
import { dividerTarget } from "./divider-target";
import { readLastSeen, saveLastSeen } from "./last-seen";
import { DIVIDER_FADE_MS } from "./new-messages-divider";

/** History that loads later than this after the thread opens gets no divider. */
const DIVIDER_SETTLE_MS = 15_000;
const DIVIDER_HOLD_MS = 1200;

export interface NewMessages {
  /** The first unread message, while the divider is shown. */
  readonly id?: string;
  readonly isFading: boolean;
}

export interface DividedThread {
  readonly threadId: string;
  readonly busy: boolean;
  /** Whether another screen covers the thread, such as a list in the phone layout. The thread stays mounted. */
  readonly isCovered: boolean;
  /** The prompts of the routines that report to the thread. Undefined until the routines have loaded. */
  readonly routinePrompts: readonly string[] | undefined;
}

/**
 * Places the divider before the messages that arrived since the user last saw the end of the thread. Fades it out once
 * the user has read them. What the user has seen is persisted across restarts. Key the calling component by thread.
 */
export function useNewMessagesDivider(
  { threadId, busy, isCovered, routinePrompts }: DividedThread,
  transcript: readonly ChatMessage[],
  isFollowing: boolean,
): NewMessages {
  const [opened, setOpened] = useState(() => ({ at: Date.now(), mark: readLastSeen(threadId) }));
  const [id, setId] = useState<string>();
  const [isSettled, setSettled] = useState(opened.mark === undefined);
  const [state, setState] = useState<"shown" | "fading" | "gone">("shown");
  const [wasCovered, setWasCovered] = useState(isCovered);
  if (isCovered !== wasCovered) {
    setWasCovered(isCovered);
    if (!isCovered) {
      const mark = readLastSeen(threadId);
      setOpened({ at: Date.now(), mark });
      setId(undefined);
      setSettled(mark === undefined);
      setState("shown");
    }
  }
  if (!isSettled) {
    const isLate = Date.now() - opened.at > DIVIDER_SETTLE_MS;
    const target = isLate ? undefined : dividerTarget(transcript, opened.mark, opened.at, routinePrompts);
    // If a turn is running, settle now. All rows of a turn have its start time, so rows that arrive later would look
    // unread.
    const isWatched = busy && transcript.some(({ id }) => id === opened.mark?.id);
    if (target && target !== id) setId(target);
    if ((target && routinePrompts) || isLate || isWatched) setSettled(true);
  }

  const last = transcript.at(-1);
  const isVisible = useDocumentVisible();
  const isSeen = isFollowing && isVisible && !isCovered;
  const [lastId, lastAt] = [last?.id, last?.at];
  const saveMark = useEffectEvent((id: string, at: number) => {
    const former = readLastSeen(threadId);
    // A reply has the start time of its turn, so a note above the reply can have a later time.
    const isBelowFormer = former !== undefined && transcript.some((message) => message.id === former.id);
    saveLastSeen(threadId, { id, at: isBelowFormer ? Math.max(at, former.at) : at });
  });
  useEffect(() => {
    if (isSeen && lastId !== undefined && lastAt !== undefined) saveMark(lastId, lastAt);
  }, [isSeen, lastId, lastAt]);

  const ownId = id === undefined ? undefined : transcript.findLast(isOwnUserMessage)?.id;
  const hasCaughtUp = useHasCaughtUp(id, ownId, isFollowing);
  useEffect(() => {
    if (!hasCaughtUp) return undefined;
    const fades = prefersReducedMotion() ? 0 : DIVIDER_FADE_MS;
    const timers = [
      setTimeout(() => setState("fading"), DIVIDER_HOLD_MS),
      setTimeout(() => setState("gone"), DIVIDER_HOLD_MS + fades),
    ];
    return () => {
      for (const timer of timers) clearTimeout(timer);
    };
  }, [hasCaughtUp]);
  return state === "gone" ? { isFading: false } : { id, isFading: state === "fading" };
}

/** True once the user has sent a message, or has scrolled away from the bottom and back. */
function useHasCaughtUp(id: string | undefined, ownId: string | undefined, isFollowing: boolean): boolean {
  const [record, setRecord] = useState<{ readonly id: string; readonly ownId?: string; readonly step: number }>();
  if (id === undefined) return false;
  if (record?.id !== id) {
    setRecord({ id, ownId, step: 0 });
    return false;
  }
  // The three steps: at the bottom, away from it, back at the bottom.
  const isAtNextStep = isFollowing === (record.step % 2 === 0);
  if (record.step < 3 && isAtNextStep) setRecord({ ...record, step: record.step + 1 });
  return record.step === 3 || record.ownId !== ownId;
}
