import type { PermissionReply } from "@shared/runtime/events";
import type { RuntimeResult } from "@/orvane/sdk/runtime/runtime-client";
import type { LiveThread } from "../../threads/live-threads";
import { addBlockedNote } from "../rule-note";
import { abortAgent, markStoppedByUser } from "../stopping";
import { endTurn, isTurnOpen, onTurnEnd } from "../turn";
import { closeRequest, closeRequestResolvedElsewhere, requestsOf, setRequestId } from "./open-requests";

export type Decision =
  | { readonly kind: "refused" }
  /**
   * `text` is the chosen option or the typed answer. `answers` contains the answers to each question, for a request
   * with several questions.
   */
  | { readonly kind: "answered"; readonly text: string; readonly answers?: readonly (readonly string[])[] };

const SKIP = "Skip";
const QUESTION_POLL_ATTEMPTS = 4;
const QUESTION_POLL_INTERVAL_MS = 1500;

/** The label that a permission card shows for each reply. */
export const CARD_ANSWERS: Readonly<Record<PermissionReply, string>> = {
  once: "Allow",
  always: "Always allow",
  reject: "Deny",
};

/**
 * Sends the user's decision to the agent. Returns false if the request is no longer pending. Throws if the decision
 * could not be delivered, leaving the request open. Pass `kind` for a request that the agent has not sent to this page.
 */
export async function answerRequest(
  live: LiveThread,
  key: string,
  decision: Decision,
  kind = requestsOf(live).get(key)?.kind,
): Promise<boolean> {
  if (!kind) return false;
  if (kind === "question") return answerQuestion(live, key, decision);
  const reply = permissionReplyOf(decision);
  if (!(await replyToPermission(live, key, reply))) return false;
  if (reply === "reject") await stopAfterRefusal(live);
  return true;
}

/** Replies to a permission request. Returns false if it was already resolved. */
export async function replyToPermission(live: LiveThread, key: string, reply: PermissionReply): Promise<boolean> {
  const isAccepted = wasAccepted(await live.handle.runtime.replyToPermission({ requestID: key, reply }));
  if (isAccepted) closeRequest(live, key, CARD_ANSWERS[reply]);
  else closeRequestResolvedElsewhere(live, key);
  return isAccepted;
}

/**
 * Stops the turn after a denial, so that the agent cannot try an unreviewed workaround. `blocked` is the action that
 * one of the user's rules denied. It is missing if the user denied the request.
 */
export async function stopAfterRefusal(live: LiveThread, blocked?: string): Promise<void> {
  try {
    await abortAgent(live);
  } catch (error) {
    console.error(`[orvane live] ${live.threadId}: could not stop after the refusal:`, error);
    return;
  }
  markStoppedByUser(live.threadId);
  endTurn(live, { ok: false });
  noteRefusal(live, blocked);
}

/** Notes that a rule has blocked a request. Another window has applied the rule, and also stops the turn. */
export function noteRefusalElsewhere(live: LiveThread, blocked: string): void {
  if (!isTurnOpen(live)) {
    noteRefusal(live, blocked);
    return;
  }
  const stopListening = onTurnEnd((ended, { ok }) => {
    if (ended !== live) return;
    stopListening();
    if (!ok) noteRefusal(live, blocked);
  });
}

function noteRefusal(live: LiveThread, blocked?: string): void {
  addBlockedNote(live, {
    text: blocked ? "ruleNote.blocked" : "ruleNote.refused",
    detail: "ruleNote.carryOn",
    values: { name: live.bot.project.name, ...(blocked && { action: blocked }) },
  });
}

function permissionReplyOf(decision: Decision): PermissionReply {
  if (decision.kind === "refused" || /^deny/i.test(decision.text)) return "reject";
  return /^always/i.test(decision.text) ? "always" : "once";
}

async function answerQuestion(live: LiveThread, key: string, decision: Decision): Promise<boolean> {
  const requestID = key.startsWith("tool:") ? await findPendingQuestion(live, key) : key;
  if (!requestID) {
    throw new Error("The agent's question could not be reached to answer it. Type your answer as a message instead.");
  }
  const { runtime } = live.handle;
  const { text: answer = "", answers = [[answer]] } =
    decision.kind === "refused" || decision.text === SKIP ? {} : decision;
  const isAccepted = wasAccepted(
    answer ? await runtime.replyToQuestion({ requestID, answers }) : await runtime.rejectQuestion({ requestID }),
  );
  closeRequest(live, key, isAccepted ? answer || SKIP : undefined);
  return isAccepted;
}

/**
 * Finds the runtime's request id for a question tool call. Polls, because the runtime may register the request after
 * the call.
 */
async function findPendingQuestion(live: LiveThread, key: string): Promise<string | undefined> {
  for (let attempt = 0; attempt < QUESTION_POLL_ATTEMPTS; attempt++) {
    if (attempt > 0) await new Promise((resolve) => setTimeout(resolve, QUESTION_POLL_INTERVAL_MS));
    const known = requestsOf(live).get(key)?.requestId;
    if (known) return known;
    const named = new Set([...requestsOf(live).values()].map(({ requestId }) => requestId));
    const { data: questions = [] } = await live.handle.runtime.questions();
    const own = live.opencodeSessionId;
    const question = questions.find(({ id, sessionID }) => !named.has(id) && (!sessionID || !own || sessionID === own));
    if (!question) continue;
    setRequestId(live, key, question.id);
    return question.id;
  }
  return requestsOf(live).get(key)?.requestId;
}

/**
 * Whether the runtime accepted the reply. A 404 means that the request was answered elsewhere or its turn ended; other
 * errors throw.
 */
function wasAccepted({ error, response }: RuntimeResult<unknown>): boolean {
  if (!error) return true;
  if (response?.status === 404) return false;
  throw new Error(error.message);
}
