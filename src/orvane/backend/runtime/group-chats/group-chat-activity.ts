import type { RoomRun } from "@shared/rooms/relay";

/** A turn that this page runs for a group chat. */
export interface LocalTurn {
  /** The id of the thread, which can differ from the group chat's open thread. */
  readonly threadId: string;
  readonly botId: string;
  readonly startedAt: number;
}

/** The turns that this page runs, by group chat id. */
const turns = new Map<string, LocalTurn>();

/** The last known runs of the platform's relay, by thread id. */
const runs = new Map<string, RoomRun>();

/** The number of times that the user has pressed Stop in each group chat. */
const stops = new Map<string, number>();

export function stopCountOf(roomId: string): number {
  return stops.get(roomId) ?? 0;
}

export function incrementStopCount(roomId: string): void {
  stops.set(roomId, stopCountOf(roomId) + 1);
}

export function localTurnOf(roomId: string): LocalTurn | undefined {
  return turns.get(roomId);
}

export function setLocalTurn(roomId: string, turn: LocalTurn | undefined): void {
  if (turn) turns.set(roomId, turn);
  else turns.delete(roomId);
}

export function hasLocalTurns(): boolean {
  return turns.size > 0;
}

export function relayRunOf(threadId: string): RoomRun | undefined {
  return runs.get(threadId);
}

export function setRelayRun(threadId: string, run: RoomRun): void {
  runs.set(threadId, run);
}

export function forgetRun(threadId: string): void {
  runs.delete(threadId);
}

export function forgetAllRuns(): void {
  runs.clear();
}

export function hasActiveRun(threadId: string): boolean {
  const run = runs.get(threadId);
  return run !== undefined && isRunActive(run);
}

/** The threads whose run has not ended. */
export function threadsWithActiveRun(): readonly string[] {
  return [...runs].flatMap(([threadId, run]) => (isRunActive(run) ? threadId : []));
}

export function isRunActive({ speaking, queued }: RoomRun): boolean {
  return speaking !== null || queued.length > 0;
}
