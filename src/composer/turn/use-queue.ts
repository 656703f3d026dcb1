import { useEffect, useRef, useState } from "react";
import type { QueuedMessage } from "@/lib/records/stream-frame";
import { useAppStore, useDispatch } from "@/store";
import type { Conversation } from "../conversation";

/** The messages queued behind the running turn, and the actions on them. */
export interface Queue {
  readonly messages: readonly QueuedMessage[];
  /** Sends the queue into the running turn, or interrupts that turn to send it. Undefined when neither is possible. */
  readonly steer?: () => void;
  readonly isSteering: boolean;
  readonly cancel: (queueId: string) => void;
  /** Whether Enter in the empty input should steer with the message that was just queued. */
  readonly steerWindowOpen: () => boolean;
}

/** For this long after a message is queued, a second Enter sends it into the running turn. */
const STEER_WINDOW_MS = 1500;
const STEERING_TIMEOUT_MS = 20_000;
const NO_MESSAGES: readonly QueuedMessage[] = [];

export function useQueue({ recipient, threadId, sending, approvals, isLocked }: Conversation): Queue {
  const dispatch = useDispatch();
  const messages = useAppStore(({ pendingQueued }) => pendingQueued[threadId] ?? NO_MESSAGES);
  const [steeredId, setSteeredId] = useState<string>();
  const firstId = messages[0]?.queueId;
  const isWorking = sending !== "starts";
  const isSteering = isWorking && firstId !== undefined && steeredId === firstId;
  useEffect(() => {
    if (!isSteering) return undefined;
    const timer = setTimeout(() => setSteeredId(undefined), STEERING_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [isSteering]);

  const steerDeadline = useRef(0);
  const countBefore = useRef(messages.length);
  useEffect(() => {
    if (sending === "steers" && messages.length > countBefore.current) {
      steerDeadline.current = Date.now() + STEER_WINDOW_MS;
    }
    countBefore.current = messages.length;
  }, [messages.length, sending]);

  function steer() {
    if (firstId === undefined) return;
    steerDeadline.current = 0;
    setSteeredId(firstId);
    const clearSteered = () => setSteeredId(undefined);
    if (recipient.kind === "group") {
      dispatch({ type: "interruptGroup", groupId: recipient.group.id, threadId, onError: clearSteered });
      return;
    }
    const turn = { botId: recipient.bot.id, threadId, onError: clearSteered };
    if (sending === "steers") dispatch({ type: "steerQueued", queueId: firstId, onSettled: clearSteered, ...turn });
    else dispatch({ type: "interrupt", ...turn });
  }
  return {
    messages,
    steer: isWorking && !isLocked && approvals.length === 0 && firstId !== undefined ? steer : undefined,
    isSteering,
    cancel(queueId) {
      if (recipient.kind === "bot") dispatch({ type: "cancelQueued", botId: recipient.bot.id, threadId, queueId });
      else dispatch({ type: "cancelGroupQueued", groupId: recipient.group.id, threadId, queueId });
    },
    steerWindowOpen: () => Date.now() < steerDeadline.current,
  };
}
