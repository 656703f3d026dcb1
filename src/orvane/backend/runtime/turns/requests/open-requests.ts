import type { OptionsMessage } from "@/lib/records/message";
import type { LiveThread } from "../../threads/live-threads";
import { emitThreadMessages } from "../publish";
import { timersOf } from "../thread-timers";
import { pauseTurn, resumeTurn } from "../turn";

/**
 * A permission request or question that the agent is waiting on. It is keyed by the runtime's request id, or by
 * "tool:<part id>" for a question tool call.
 */
export interface OpenRequest {
  readonly kind: "permission" | "question";
  /** For a question tool call, the runtime's request id, once known. */
  readonly requestId?: string;
  /** The card added to the thread as a local row. Absent for a tool call, whose card comes from the projection. */
  readonly card?: OptionsMessage;
}

const NONE: ReadonlyMap<string, OpenRequest> = new Map();

const requests = new WeakMap<LiveThread, ReadonlyMap<string, OpenRequest>>();

/** The thread that owns each request, by request key. It is needed because a room responds under its own thread id. */
const holders = new Map<string, LiveThread>();

/** How long the agent may take to send its open requests again after a new connection. */
export const RESENT_WITHIN_MS = 3000;

/** The open requests that the agent has not sent again since the last connection. */
const notResent = new WeakMap<LiveThread, Set<string>>();

export function requestsOf(live: LiveThread): ReadonlyMap<string, OpenRequest> {
  return requests.get(live) ?? NONE;
}

export function threadOfRequest(key: string): LiveThread | undefined {
  return holders.get(key);
}

/** Registers a request, shows its card and puts the turn into the waiting state. */
export function addAskCard(live: LiveThread, key: string, request: OpenRequest): void {
  storeRequest(live, key, request);
  if (request.card) {
    live.conversation.replaceLocalRow(request.card.id);
    live.conversation.addLocalRow(request.card);
  }
  emitThreadMessages(live);
  pauseTurn(live);
}

/** Registers the cards from before a reload as open requests. If the turn is over, they are removed instead. */
export function restoreRequests(live: LiveThread, isTurnOver: boolean): void {
  for (const { row } of live.conversation.localRows) {
    if (row.kind !== "options" || row.card.answered || row.card.dismissed) continue;
    const key = row.card.requestId;
    if (!key || row.id !== `ask:${key}` || requestsOf(live).has(key)) continue;
    if (isTurnOver) live.conversation.replaceLocalRow(row.id);
    else addAskCard(live, key, { kind: row.card.tool ? "permission" : "question", card: row });
  }
}

/**
 * Closes the requests that the agent does not send again after a new connection: they were resolved in the meantime.
 * Questions of tool calls close with their call.
 */
export function closeRequestsUnlessResent(live: LiveThread): void {
  const missing = new Set([...requestsOf(live).keys()].filter((key) => !key.startsWith("tool:")));
  notResent.set(live, missing);
  timersOf(live).restart("resent", RESENT_WITHIN_MS, () => {
    for (const key of missing) closeRequestResolvedElsewhere(live, key);
  });
}

export function markRequestResent(live: LiveThread, requestId: string): void {
  notResent.get(live)?.delete(requestId);
}

/** Records the runtime's request id for a question tool call. */
export function setRequestId(live: LiveThread, key: string, requestId: string): void {
  const request = requestsOf(live).get(key);
  if (request) storeRequest(live, key, { ...request, requestId });
}

/**
 * Closes a request. Its card shows `answered`, or is dismissed if the answer is unknown. The turn resumes once no
 * request is open.
 */
export function closeRequest(live: LiveThread, key: string, answered?: string): void {
  const request = requestsOf(live).get(key);
  if (!request) return;
  removeRequest(live, key);
  markCardAnswered(live, request, answered === undefined ? { dismissed: true } : { answered });
  if (requestsOf(live).size === 0) resumeTurn(live);
}

/**
 * Closes a request that was resolved elsewhere without this page learning how. A permission card is removed, because
 * "Cancelled" would be false if another window has allowed the action.
 */
export function closeRequestResolvedElsewhere(live: LiveThread, key: string): void {
  const request = requestsOf(live).get(key);
  if (request?.kind === "permission" && request.card) live.conversation.replaceLocalRow(request.card.id);
  closeRequest(live, key);
}

/** Like `closeRequest`, but finds the question by the runtime's request id. */
export function closeQuestion(live: LiveThread, requestId: string, answered?: string): void {
  for (const [key, request] of requestsOf(live)) {
    if (key === requestId || request.requestId === requestId) closeRequest(live, key, answered);
  }
}

/**
 * Closes the requests of a turn that is over. A turn that succeeded must have got its answers, so a request that is
 * still open here was resolved on another device, and the runtime did not report it.
 */
export function closeAllRequests(live: LiveThread, hasSucceeded = false): void {
  const missing = notResent.get(live);
  for (const key of [...requestsOf(live).keys()]) {
    if (hasSucceeded || missing?.has(key)) closeRequestResolvedElsewhere(live, key);
    else closeRequest(live, key);
  }
}

function storeRequest(live: LiveThread, key: string, request: OpenRequest): void {
  requests.set(live, new Map(requestsOf(live)).set(key, request));
  holders.set(key, live);
}

function removeRequest(live: LiveThread, key: string): void {
  requests.set(live, new Map([...requestsOf(live)].filter(([other]) => other !== key)));
  holders.delete(key);
}

function markCardAnswered(
  live: LiveThread,
  { card }: OpenRequest,
  change: { answered: string } | { dismissed: true },
): void {
  if (!card) return;
  live.conversation.replaceLocalRow(card.id, { ...card, card: { ...card.card, ...change } });
  emitThreadMessages(live);
}
