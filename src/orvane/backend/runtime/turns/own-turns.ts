import type { LiveThread } from "../threads/live-threads";
import { onTurnEnd } from "./turn";

/** Threads whose turn a message from this page has begun. Others may have been begun by another device. */
const own = new WeakSet<LiveThread>();

onTurnEnd((live) => own.delete(live));

export function noteOwnTurn(live: LiveThread): void {
  own.add(live);
}

export function isOwnTurn(live: LiveThread): boolean {
  return own.has(live);
}
