import type { OptionsMessage } from "@/lib/records/message";
import type { LiveThread } from "../../threads/live-threads";
import { publishThread } from "../publish";
import { holdTurn, resumeTurn } from "../turn";

/**
 * Something that the agent waits for the person to decide. Its key is the runtime's id of the request, or "tool:" and
 * the id of the tool call that asks a question.
 */
export interface OpenRequest {
  readonly kind: "permission" | "question";
  /** The runtime's id of a question that a tool call asks, once it is known. */
  readonly requestId?: string;
  /** The card that the backend added to the thread. A tool call brings its own. */
  readonly card?: OptionsMessage;
}

const NONE: ReadonlyMap<string, OpenRequest> = new Map();

const requests = new WeakMap<LiveThread, ReadonlyMap<string, OpenRequest>>();

/** The thread of each request: a room answers under a thread of its own. */
const holders = new Map<string, LiveThread>();

export function requestsOf(live: LiveThread): ReadonlyMap<string, OpenRequest> {
  return requests.get(live) ?? NONE;
}

export function holderOf(key: string): LiveThread | undefined {
  return holders.get(key);
}

/** Shows a request to the person, and the turn waits. */
export function openRequest(live: LiveThread, key: string, request: OpenRequest): void {
  keep(live, key, request);
  if (request.card) {
    live.conversation.replaceOwnRow(request.card.id);
    live.conversation.addOwnRow(request.card);
  }
  publishThread(live);
  holdTurn(live);
}

/** Notes under which id the runtime knows the question of a tool call. */
export function nameRequest(live: LiveThread, key: string, requestId: string): void {
  const request = requestsOf(live).get(key);
  if (request) keep(live, key, { ...request, requestId });
}

/**
 * Nobody waits for the request any more; the card says what was decided, where that is known. The turn goes on when
 * nothing else waits.
 */
export function closeRequest(live: LiveThread, key: string, answered?: string): void {
  const request = requestsOf(live).get(key);
  if (!request) return;
  forget(live, key);
  changeCard(live, request, answered === undefined ? { dismissed: true } : { answered });
  if (requestsOf(live).size === 0) resumeTurn(live);
}

/** Like `closeRequest`, for a question under the runtime's own id. */
export function closeQuestion(live: LiveThread, requestId: string, answered?: string): void {
  for (const [key, request] of requestsOf(live)) {
    if (key === requestId || request.requestId === requestId) closeRequest(live, key, answered);
  }
}

export function closeAllRequests(live: LiveThread): void {
  for (const key of [...requestsOf(live).keys()]) closeRequest(live, key);
}

function keep(live: LiveThread, key: string, request: OpenRequest): void {
  requests.set(live, new Map(requestsOf(live)).set(key, request));
  holders.set(key, live);
}

function forget(live: LiveThread, key: string): void {
  requests.set(live, new Map([...requestsOf(live)].filter(([other]) => other !== key)));
  holders.delete(key);
}

function changeCard(live: LiveThread, { card }: OpenRequest, change: { answered: string } | { dismissed: true }): void {
  if (!card) return;
  live.conversation.replaceOwnRow(card.id, { ...card, card: { ...card.card, ...change } });
  publishThread(live);
}
