import { reasonOf } from "@shared/errors/reason";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type { Agents } from "../agent/agents";
import { repliesTo } from "../agent/conversation";
import type { NewSession, SessionRecords } from "./session-records";
import type { SessionStarts } from "./session-starts";

/** A prompt that was not typed by a user, such as a routine's. */
export interface UnattendedPrompt {
  readonly sessionId: string;
  /**
   * The message id, chosen by the caller. If the caller repeats the call after a crash, the message is still delivered
   * only once.
   */
  readonly messageId: string;
  readonly prompt: string;
  /** Context for the agent that the chat does not show. */
  readonly note?: string | undefined;
}

export type RunOutcome =
  | { readonly status: "completed"; readonly answer: string }
  | { readonly status: "failed" | "cancelled"; readonly error: string };

export interface UnattendedRuns {
  /** Creates a thread unless it exists. Its computer starts with the first run. */
  addThread(thread: NewSession & { readonly sessionId: string }): void;
  /** Wakes the thread's computer, waits until the thread is idle, and resolves when the prompt's turn has ended. */
  run(prompt: UnattendedPrompt): Promise<RunOutcome>;
  /** Whether the thread's bot waits for the user to respond to a request. */
  isAsking(sessionId: string): boolean;
}

const THREAD_DELETED: RunOutcome = { status: "failed", error: "The thread was deleted" };

export function unattendedRuns(
  sessions: SessionRecords,
  starts: SessionStarts,
  agents: Agents,
  /** Returns false if the thread or its bot was deleted, or if its owner has left the bot's account. */
  isSessionAccessible: (sessionId: string) => boolean,
): UnattendedRuns {
  return {
    addThread(thread) {
      if (!sessions.find(thread.sessionId)) sessions.add(thread);
    },
    async run({ sessionId, messageId, prompt, note }) {
      const session = sessions.find(sessionId);
      if (!session || !isSessionAccessible(sessionId)) return THREAD_DELETED;
      try {
        await starts.start(session);
      } catch (error) {
        return { status: "failed", error: `The bot's computer did not start: ${reasonOf(error)}` };
      }
      const conversationId = sessions.find(sessionId)?.conversationId;
      if (!conversationId) return THREAD_DELETED;
      // Several runs may wait for the same turn. Each needs a turn of its own, so that its thread shows its answer.
      do {
        await agents.whenIdle(conversationId);
      } while (agents.isWorking(conversationId));
      if (!isSessionAccessible(sessionId)) return THREAD_DELETED;
      try {
        agents.prompt(conversationId, prompt, { messageID: messageId, note });
      } catch (error) {
        return { status: "failed", error: reasonOf(error) };
      }
      await agents.whenIdle(conversationId);
      return sessions.find(sessionId) ? findOutcome(agents.history(conversationId), messageId) : THREAD_DELETED;
    },
    isAsking(sessionId) {
      const conversationId = sessions.find(sessionId)?.conversationId;
      return conversationId !== undefined && conversationId !== null && agents.isAsking(conversationId);
    },
  };
}

/** Returns how the agent's work on a message ended. */
function findOutcome(history: readonly RuntimeMessage[], messageId: string): RunOutcome {
  const replies = repliesTo(messageId, history);
  const error = replies.at(-1)?.info.error;
  if (replies.length === 0) return { status: "cancelled", error: "The run's message was removed" };
  if (error?.name === "MessageAbortedError") return { status: "cancelled", error: "Stopped" };
  if (error) return { status: "failed", error: error.data?.message ?? error.name };
  const texts = replies.flatMap(({ parts }) => parts.flatMap((part) => (part.type === "text" ? part.text : [])));
  return { status: "completed", answer: texts.join("\n\n") };
}
