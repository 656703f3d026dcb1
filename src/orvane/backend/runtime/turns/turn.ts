import type { RuntimeToolPart } from "@shared/runtime/messages";
import { setThreadBusy, setThreadWaiting } from "../bots/bot-events";
import type { LiveThread } from "../threads/live-threads";
import { lastLiveActivityAt } from "./infer-turn-state";
import { emitRuntimeEvent } from "./runtime-frames";

/**
 * The state of a thread's turn, from the user's message to the bot's final reply. Its start and end are reported by
 * user actions, agent events and history fetches, in any order and repeatedly. The first report wins.
 *
 *     over ──begin──▶ working ◀──resume/hold──▶ waiting for the user
 *      ▲                 │                          │
 *      └───────end───────┴───────────end────────────┘
 *
 * The state is "unknown" until the first report, because the page may have loaded mid-turn.
 */
export type TurnState = "unknown" | "over" | "working" | "waiting";

export interface TurnEnding {
  readonly ok: boolean;
  /** The id of the runtime message that ended the turn. */
  readonly turnId?: string;
}

type EndListener = (live: LiveThread, ending: TurnEnding) => void;
type ToolListener = (live: LiveThread, part: RuntimeToolPart) => void;

const states = new WeakMap<LiveThread, TurnState>();
const listeners = new Set<EndListener>();
const toolListeners = new Set<ToolListener>();

export function turnState(live: LiveThread): TurnState {
  return states.get(live) ?? "unknown";
}

export function isTurnOpen(live: LiveThread): boolean {
  return turnState(live) === "working" || turnState(live) === "waiting";
}

/** Starts a turn, unless one is already open. */
export function beginTurn(live: LiveThread): void {
  if (isTurnOpen(live)) return;
  emitRuntimeEvent(live.threadId, { type: "turn.started" });
  setTurnState(live, "working");
}

/** Pauses the turn while it waits for the user. */
export function pauseTurn(live: LiveThread): void {
  beginTurn(live);
  setTurnState(live, "waiting");
}

/** Resumes a waiting turn after the user has responded. */
export function resumeTurn(live: LiveThread): void {
  if (turnState(live) === "waiting") setTurnState(live, "working");
}

/** Ends the turn. Repeated calls do not emit or notify again. */
export function endTurn(live: LiveThread, ending: TurnEnding): void {
  const wasOpen = isTurnOpen(live);
  live.idleAt = lastLiveActivityAt(live.conversation.messages);
  if (wasOpen) emitRuntimeEvent(live.threadId, { type: "turn.completed", ...ending });
  setTurnState(live, "over");
  if (wasOpen) for (const listener of [...listeners]) listener(live, ending);
}

/** Resets "over" to "unknown", because the start of another turn may have been missed. */
export function invalidateTurnState(live: LiveThread): void {
  if (turnState(live) === "over") states.delete(live);
}

/** Subscribes to the end of any thread's turn. */
export function onTurnEnd(listener: EndListener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Subscribes to the end of any tool call. Calls that end while a thread's events are missed are not reported. */
export function onToolEnd(listener: ToolListener): () => void {
  toolListeners.add(listener);
  return () => toolListeners.delete(listener);
}

export function notifyToolEnd(live: LiveThread, part: RuntimeToolPart): void {
  for (const listener of toolListeners) listener(live, part);
}

function setTurnState(live: LiveThread, state: TurnState): void {
  const { bot, threadId } = live;
  states.set(live, state);
  setThreadWaiting(bot, threadId, state === "waiting");
  setThreadBusy(bot, threadId, state === "working");
}
