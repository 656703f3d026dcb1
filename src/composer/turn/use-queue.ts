import { useEffect, useRef, useState } from "react";
import type { QueuedMessage } from "@/lib/records/frame";
import { useAppStore, useDispatch } from "@/store";
import type { Conversation } from "../conversation";

/** What waits for the end of the running turn, and what can be done about it. */
export interface Queue {
  readonly messages: readonly QueuedMessage[];
  /** Hands what waits to the running turn, or ends that turn for it; missing while that is not possible. */
  readonly steer?: () => void;
  readonly isSteering: boolean;
  readonly cancel: (queueId: string) => void;
  /** Whether an Enter in the empty box was meant for what has just been queued. */
  readonly takesEnter: () => boolean;
}

/** Within this time a second Enter hands the message that was just queued to the running turn. */
const STEER_WINDOW_MS = 1500;
const STEERING_LASTS_MS = 20_000;
const NOTHING: readonly QueuedMessage[] = [];

export function useQueue({ reader, threadId, sending, approvals, isLocked }: Conversation): Queue {
  const dispatch = useDispatch();
  const messages = useAppStore(({ pendingQueued }) => pendingQueued[threadId] ?? NOTHING);
  const [steeredId, setSteeredId] = useState<string>();
  const firstId = messages[0]?.queueId;
  const isWorking = sending !== "answers";
  const isSteering = isWorking && firstId !== undefined && steeredId === firstId;
  useEffect(() => {
    if (!isSteering) return undefined;
    const timer = setTimeout(() => setSteeredId(undefined), STEERING_LASTS_MS);
    return () => clearTimeout(timer);
  }, [isSteering]);

  const windowEnds = useRef(0);
  const countBefore = useRef(messages.length);
  useEffect(() => {
    if (sending === "steers" && messages.length > countBefore.current) {
      windowEnds.current = Date.now() + STEER_WINDOW_MS;
    }
    countBefore.current = messages.length;
  }, [messages.length, sending]);

  function steer() {
    if (firstId === undefined) return;
    windowEnds.current = 0;
    setSteeredId(firstId);
    const done = () => setSteeredId(undefined);
    if (reader.kind === "group") {
      dispatch({ type: "interruptGroup", groupId: reader.group.id, threadId, onError: done });
      return;
    }
    const turn = { botId: reader.bot.id, threadId, onError: done };
    if (sending === "steers") dispatch({ type: "steerQueued", queueId: firstId, onSettled: done, ...turn });
    else dispatch({ type: "interrupt", ...turn });
  }
  return {
    messages,
    steer: isWorking && !isLocked && approvals.length === 0 && firstId !== undefined ? steer : undefined,
    isSteering,
    cancel(queueId) {
      if (reader.kind === "bot") dispatch({ type: "cancelQueued", botId: reader.bot.id, threadId, queueId });
      else dispatch({ type: "cancelGroupQueued", groupId: reader.group.id, threadId, queueId });
    },
    takesEnter: () => Date.now() < windowEnds.current,
  };
}
