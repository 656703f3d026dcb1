import { statusOf } from "@shared/errors/status";

/*
 * The platform's relay runs the bots' turns in a group chat, even while no page is open. `hand-over.ts` sends it the
 * user's messages, and `relay-runs.ts` follows its runs. Without a relay, `local-turns.ts` runs the turns in the page.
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
