import { setThreadBusy, setThreadWaiting } from "../bots/announce";
import type { LiveThread } from "../threads/live-threads";
import { emitRuntimeEvent } from "./runtime-frames";
import { lastActivityAt } from "./turn-signs";

/**
 * A thread's turn, from the person's message to the bot's last word. Several sources tell of its beginning and its end:
 * the person, the agent's events and the history, in any order and more than once. Whoever is first counts.
 *
 *     over ──begin──▶ working ◀──resume/hold──▶ waiting for the person
 *      ▲                 │                          │
 *      └───────end───────┴───────────end────────────┘
 *
 * Before the first sign of either, the page does not know: a reload may have joined the turn in its middle.
 */
export type TurnState = "unknown" | "over" | "working" | "waiting";

export interface TurnEnding {
  readonly ok: boolean;
  /** The runtime's message that ended it. */
  readonly turnId?: string;
}

type EndListener = (live: LiveThread, ending: TurnEnding) => void;

const states = new WeakMap<LiveThread, TurnState>();
const listeners = new Set<EndListener>();

export function turnState(live: LiveThread): TurnState {
  return states.get(live) ?? "unknown";
}

export function isTurnOpen(live: LiveThread): boolean {
  return turnState(live) === "working" || turnState(live) === "waiting";
}

/** The bot works from now on, unless it does already. */
export function beginTurn(live: LiveThread): void {
  if (isTurnOpen(live)) return;
  emitRuntimeEvent(live.threadId, { type: "turn.started" });
  enter(live, "working");
}

/** The turn waits for the person. */
export function holdTurn(live: LiveThread): void {
  beginTurn(live);
  enter(live, "waiting");
}

/** The person has decided, and the turn goes on. */
export function resumeTurn(live: LiveThread): void {
  if (turnState(live) === "waiting") enter(live, "working");
}

/** Ends the turn, once. */
export function endTurn(live: LiveThread, ending: TurnEnding): void {
  const wasOpen = isTurnOpen(live);
  live.idleAt = lastActivityAt(live.conversation.messages);
  if (wasOpen) emitRuntimeEvent(live.threadId, { type: "turn.completed", ...ending });
  enter(live, "over");
  if (wasOpen) for (const tell of [...listeners]) tell(live, ending);
}

/** Forgets that the turn was over: the agent may have begun another one unheard. */
export function doubtTurn(live: LiveThread): void {
  if (turnState(live) === "over") states.delete(live);
}

/** Calls back after each turn that ended. */
export function onTurnEnd(listener: EndListener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function enter(live: LiveThread, state: TurnState): void {
  const { bot, threadId } = live;
  states.set(live, state);
  setThreadWaiting(bot, threadId, state === "waiting");
  setThreadBusy(bot, threadId, state === "working");
}
