import type { RuntimeError } from "@shared/runtime/messages";
import type { RuntimeAnswer } from "@/orvane/sdk/runtime/runtime-client";
import type { LiveThread } from "../../threads/live-threads";
import { failTurn } from "../turn-failure";

/**
 * The agent tells twice of a message that it would not take: in its answer to this page, and as an error to everybody
 * who listens. Only the answer says which message it is, so errors wait while an answer is outstanding.
 */
interface Exchange {
  outstanding: number;
  readonly errors: RuntimeError[];
  refusal?: { readonly message: string; readonly at: number };
}

/** The error comes close to the answer, or not at all. */
const TOLD_TWICE_WITHIN_MS = 5000;

const exchanges = new WeakMap<LiveThread, Exchange>();

/** Sends a message. When the agent refuses it, that is the caller's to tell. */
export async function exchange<Data>(
  live: LiveThread,
  send: () => Promise<RuntimeAnswer<Data>>,
): Promise<RuntimeAnswer<Data>> {
  const current = exchangeOf(live);
  current.outstanding += 1;
  try {
    const answer = await send();
    if (answer.error) current.refusal = { message: answer.error.message, at: Date.now() };
    return answer;
  } finally {
    current.outstanding -= 1;
    if (current.outstanding === 0) for (const error of current.errors.splice(0)) noteRuntimeError(live, error);
  }
}

/** Takes in an error that the agent reports: of its turn, or of a message that it refused. */
export function noteRuntimeError(live: LiveThread, error: RuntimeError): void {
  const { outstanding, errors, refusal } = exchangeOf(live);
  if (outstanding > 0) errors.push(error);
  else if (refusal && refusal.message === error.data?.message && Date.now() - refusal.at < TOLD_TWICE_WITHIN_MS) {
    delete exchangeOf(live).refusal;
  } else failTurn(live, error);
}

function exchangeOf(live: LiveThread): Exchange {
  const known = exchanges.get(live) ?? { outstanding: 0, errors: [] };
  exchanges.set(live, known);
  return known;
}
