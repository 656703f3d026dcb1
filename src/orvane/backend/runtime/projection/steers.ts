import type { RuntimeMessageInfo } from "@shared/runtime/messages";

/** A message of the person and what was going on when it was written. */
export interface SteerFacts {
  readonly written: RuntimeMessageInfo;
  /** The bot's last message before it. */
  readonly before: RuntimeMessageInfo;
  /** The bot has begun no message since. */
  readonly isUnanswered: boolean;
  readonly isBusy: boolean;
  /** When the thread last became idle. */
  readonly idleAt: number;
}

/** What is older belongs to another turn, whatever the runtime said of its end. */
const TURN_LASTS_MS = 20 * 60_000;

/** Whether the person wrote this while the bot was still working on something else. */
export function isSteer({ written, before, ...turn }: SteerFacts): boolean {
  const { created, completed } = before.time;
  const at = written.time.created;
  if (completed !== undefined && completed > at) return true;
  if (!turn.isUnanswered || !turn.isBusy || before.error || created < turn.idleAt) return false;
  const isBetweenSteps = completed !== undefined && before.finish === "tool-calls";
  return (completed === undefined || isBetweenSteps) && at - (completed ?? created) < TURN_LASTS_MS;
}
