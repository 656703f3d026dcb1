import type { LiveThread } from "../threads/live-threads";
import { onTurnEnd } from "./turn";

/** Threads whose current turn was started from this page rather than from another device. */
const own = new WeakSet<LiveThread>();

onTurnEnd((live) => own.delete(live));

export function markOwnTurn(live: LiveThread): void {
  own.add(live);
}

export function isOwnTurn(live: LiveThread): boolean {
  return own.has(live);
}
