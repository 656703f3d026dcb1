import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";

/** The longest turn in a room. After this time, the next bot's turn starts. */
export const LONGEST_TURN_MS = 20 * 60_000;

interface Limits {
  /** Aborts when the turn is stopped. */
  readonly stopped: AbortSignal;
  readonly longestMs: number;
  readonly onTimeout: () => undefined;
}

/** Waits for a bot's reply. Resolves to undefined if the turn is stopped or exceeds `longestMs`. */
export async function awaitReply<Reply>(
  reply: Promise<Reply>,
  { stopped, longestMs, onTimeout }: Limits,
): Promise<Reply | undefined> {
  const ended = new AbortController();
  const { signal } = ended;
  const stop = new Promise<undefined>((resolve) => {
    stopped.addEventListener("abort", () => resolve(undefined), { once: true, signal });
  });
  const timeout = wait(longestMs, undefined, { signal }).then(onTimeout, ignored("the reply came in time"));
  try {
    return await Promise.race([reply, stop, timeout]);
  } finally {
    ended.abort();
  }
}
