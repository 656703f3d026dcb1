import type { PermissionReply } from "@shared/runtime/events";
import type { RuntimeAnswer } from "@/orvane/sdk/runtime/runtime-client";
import type { LiveThread } from "../../threads/live-threads";
import { addRuleNote } from "../rule-note";
import { abortAgent, markStoppedByUser } from "../stopping";
import { endTurn } from "../turn";
import { closeRequest, nameRequest, requestsOf } from "./open-requests";

export type Decision =
  | { readonly kind: "refused" }
  /** The chosen option or the typed words. */
  | { readonly kind: "answered"; readonly text: string };

const SKIP = "Skip";
const LOOKS_FOR_QUESTION = 4;
const LOOKS_AGAIN_AFTER_MS = 1500;

/** What the card of a request says once it is decided. */
export const CARD_ANSWERS: Readonly<Record<PermissionReply, string>> = {
  once: "Allow",
  always: "Always allow",
  reject: "Deny",
};

/**
 * Tells the agent what the person decided. Answers false when nobody waits for it any more, and fails with the reason
 * when the agent could not be told: the request stays open then.
 */
export async function answerRequest(live: LiveThread, key: string, decision: Decision): Promise<boolean> {
  const request = requestsOf(live).get(key);
  if (!request) return false;
  if (request.kind === "question") return answerQuestion(live, key, decision);
  const reply = permissionReplyOf(decision);
  if (!(await replyToPermission(live, key, reply))) return false;
  if (reply === "reject") await stopAfterRefusal(live, `You said no, so ${live.bot.project.name} stopped here`);
  return true;
}

/** Answers a request for permission. False when it had been decided before. */
export async function replyToPermission(live: LiveThread, key: string, reply: PermissionReply): Promise<boolean> {
  const isTaken = wasWaiting(await live.handle.runtime.replyToPermission({ requestID: key, reply }));
  closeRequest(live, key, isTaken ? CARD_ANSWERS[reply] : undefined);
  return isTaken;
}

/** The agent may not go on some other way that nobody has looked at, so it stops. */
export async function stopAfterRefusal(live: LiveThread, text: string): Promise<void> {
  try {
    await abortAgent(live);
  } catch (problem) {
    console.error(`[orvane live] ${live.threadId}: could not stop after the refusal:`, problem);
    return;
  }
  markStoppedByUser(live.threadId);
  endTurn(live, { ok: false });
  addRuleNote(live, { kind: "blocked", text, detail: "Send a message to carry on another way." });
}

function permissionReplyOf(decision: Decision): PermissionReply {
  if (decision.kind === "refused" || /^deny/i.test(decision.text)) return "reject";
  return /^always/i.test(decision.text) ? "always" : "once";
}

async function answerQuestion(live: LiveThread, key: string, decision: Decision): Promise<boolean> {
  const requestID = key.startsWith("tool:") ? await findQuestion(live, key) : key;
  if (!requestID) {
    throw new Error("The agent's question could not be reached to answer it. Type your answer as a message instead.");
  }
  const { runtime } = live.handle;
  const answer = decision.kind === "refused" || decision.text === SKIP ? "" : decision.text;
  const isTaken = wasWaiting(
    answer
      ? await runtime.replyToQuestion({ requestID, answers: [[answer]] })
      : await runtime.rejectQuestion({ requestID }),
  );
  closeRequest(live, key, isTaken ? answer || SKIP : undefined);
  return isTaken;
}

/** The runtime names a question apart from the tool call that asks it, and maybe later. */
async function findQuestion(live: LiveThread, key: string): Promise<string | undefined> {
  for (let look = 0; look < LOOKS_FOR_QUESTION; look++) {
    if (look > 0) await new Promise((resolve) => setTimeout(resolve, LOOKS_AGAIN_AFTER_MS));
    const known = requestsOf(live).get(key)?.requestId;
    if (known) return known;
    const named = new Set([...requestsOf(live).values()].map(({ requestId }) => requestId));
    const { data: questions = [] } = await live.handle.runtime.questions();
    const question = questions.find(({ id, sessionID }) => sessionID === live.opencodeSessionId && !named.has(id));
    if (question) nameRequest(live, key, question.id);
  }
  return requestsOf(live).get(key)?.requestId;
}

/** A request that the runtime no longer knows has been answered elsewhere, or its turn is over. */
function wasWaiting({ error, response }: RuntimeAnswer<unknown>): boolean {
  if (!error) return true;
  if (response?.status === 404) return false;
  throw new Error(error.message);
}
