import type { RuntimeError } from "@shared/runtime/messages";
import type { RuntimeResult } from "@/orvane/sdk/runtime/runtime-client";
import type { LiveThread } from "../../threads/live-threads";
import { failTurn } from "../turn-failure";

/**
 * The runtime reports a rejected prompt twice: in the response and as an error event to all subscribers. Only the
 * response identifies the message, so error events are queued while a prompt request is in flight.
 */
interface Exchange {
  outstanding: number;
  readonly errors: RuntimeError[];
  rejection?: { readonly message: string; readonly at: number };
}

/** An error event counts as a duplicate of a rejection only within this time. */
const DUPLICATE_WINDOW_MS = 5000;

const exchanges = new WeakMap<LiveThread, Exchange>();

/** Sends a prompt. The caller must show the error if the runtime rejects it. */
export async function sendPrompt<Data>(
  live: LiveThread,
  send: () => Promise<RuntimeResult<Data>>,
): Promise<RuntimeResult<Data>> {
  const current = exchangeOf(live);
  current.outstanding += 1;
  try {
    const result = await send();
    if (result.error) current.rejection = { message: result.error.message, at: Date.now() };
    return result;
  } finally {
    current.outstanding -= 1;
    if (current.outstanding === 0) for (const error of current.errors.splice(0)) handleRuntimeError(live, error);
  }
}

/** Handles an error event: fails the turn, unless the event duplicates a rejected prompt. */
export function handleRuntimeError(live: LiveThread, error: RuntimeError): void {
  const { outstanding, errors, rejection } = exchangeOf(live);
  if (outstanding > 0) errors.push(error);
  else if (rejection && rejection.message === error.data?.message && Date.now() - rejection.at < DUPLICATE_WINDOW_MS) {
    delete exchangeOf(live).rejection;
  } else failTurn(live, error);
}

function exchangeOf(live: LiveThread): Exchange {
  const known = exchanges.get(live) ?? { outstanding: 0, errors: [] };
  exchanges.set(live, known);
  return known;
}
