import { statusOf } from "@shared/errors/status";

/*
 * The bots answer a message in a group chat one after another. Either of two places runs their turns:
 * - The platform's relay, even while no page is open. `hand-over.ts` sends it the user's message, `relay-runs.ts` polls
 *   the run that answers it, and `apply-run.ts` updates the thread.
 * - This page (`local-turns.ts`), if the relay cannot accept the message.
 *
 * While this page runs a turn, no message is handed over. This page starts its turns only after the relay's run has
 * ended, or once a turn of that run has taken more than 20 minutes. Only in that case do both work in a thread at once.
 */

const PAUSE_MS = 10 * 60_000;

let pausedUntil = 0;

/** Whether the relay was unavailable a short time ago. */
export function isRelayPaused(): boolean {
  return Date.now() < pausedUntil;
}

export function pauseRelay(): void {
  pausedUntil = Date.now() + PAUSE_MS;
}

/** Whether the error means that the platform has no relay, or that the relay is unavailable. */
export function isRelayUnavailableError(error: unknown): boolean {
  return [404, 503].includes(statusOf(error) ?? 0);
}

export function roomRunPath(threadId: string): string {
  return `/me/room-runs/${encodeURIComponent(threadId)}`;
}
