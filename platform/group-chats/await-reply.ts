import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";

/** The longest turn in a room while other bots wait. After this time, the next bot's turn starts. */
export const LONGEST_TURN_MS = 20 * 60_000;
/** How often to check, during a turn that exceeds the limit, whether another bot is waiting. */
const NEXT_CHECK_MS = 500;

interface Limits {
  /** Aborts when the turn is stopped. */
  readonly stopped: AbortSignal;
  readonly longestMs: number;
  /** Whether another bot is waiting for its turn. While none is, the current turn may exceed `longestMs`. */
  readonly isNextWaiting: () => boolean;
  readonly onTimeout: () => undefined;
}

/**
 * Waits for a bot's reply. Resolves to undefined if the turn is stopped, or if it exceeds `longestMs` while another bot
 * is waiting.
 */
export async function awaitReply<Reply>(
  reply: Promise<Reply>,
  { stopped, longestMs, isNextWaiting, onTimeout }: Limits,
): Promise<Reply | undefined> {
  const ended = new AbortController();
  const { signal } = ended;
  const stop = new Promise<undefined>((resolve) => {
    stopped.addEventListener("abort", () => resolve(undefined), { once: true, signal });
  });
  const waitForNext = async () => {
    await wait(longestMs, undefined, { signal });
    while (!isNextWaiting()) await wait(NEXT_CHECK_MS, undefined, { signal });
  };
  const timeout = waitForNext().then(onTimeout, ignored("the reply came in time"));
  try {
    return await Promise.race([reply, stop, timeout]);
  } finally {
    ended.abort();
  }
}
