import type { RuntimeMessageInfo } from "@shared/runtime/messages";
import type { KnownMessage } from "../threads/known-message";
import type { LiveThread } from "../threads/live-threads";
import type { SteerMark } from "./project-message";

/**
 * The maximum age of an assistant message that can belong to the current turn. An older one is from an earlier turn,
 * even if the runtime never marked it as finished.
 */
const TURN_LASTS_MS = 20 * 60_000;

/** Detects steers: user messages sent while the bot was still working. */
export class Steers {
  readonly #live: LiveThread;
  /** Ids of detected steers, remembered because the messages alone no longer reveal them later. */
  readonly #known = new Set<string>();

  constructor(live: LiveThread) {
    this.#live = live;
  }

  /**
   * Returns whether the message is a steer. `before` is the last assistant message before it; `isLast` means that no
   * assistant message follows.
   */
  steerMarkOf({ info }: KnownMessage, before: KnownMessage | undefined, isLast: boolean): SteerMark {
    if (info.role !== "user" || !before || before.isProvisional) return "none";
    const isSteer =
      this.#known.has(info.id) ||
      wasWorking(before.info, info.time.created) ||
      (isLast && this.#isWorkingOn(before.info, info.time.created));
    if (!isSteer) return "none";
    if (before.info.time.completed !== undefined) this.#known.add(info.id);
    return isLast ? "steered" : "seen";
  }

  #isWorkingOn({ time, error, finish }: RuntimeMessageInfo, at: number): boolean {
    const { bot, threadId, idleAt } = this.#live;
    if (!bot.busy.has(threadId) || error || time.created < idleAt) return false;
    const isBetweenSteps = time.completed !== undefined && finish === "tool-calls";
    return (time.completed === undefined || isBetweenSteps) && at - (time.completed ?? time.created) < TURN_LASTS_MS;
  }
}

function wasWorking({ time }: RuntimeMessageInfo, at: number): boolean {
  return time.completed !== undefined && time.completed > at;
}
