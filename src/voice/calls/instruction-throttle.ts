import { ignored } from "@shared/errors/ignored";

const DEBOUNCE_MS = 4000;
const INTERVAL_MIN_MS = 5000;

export interface InstructionThrottle {
  /** Call it when the instructions may have changed. They are built only when they are due. */
  scheduleUpdate(): void;
  dispose(): void;
}

/** Keeps a call's instructions current, but limits how often they are sent while the thread grows. */
export function createInstructionThrottle(
  initial: string,
  build: () => string,
  apply: (instructions: string) => Promise<void>,
): InstructionThrottle {
  let applied = initial;
  let appliedAt = Number.NEGATIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function updateIfDue(): void {
    const waitMs = appliedAt + INTERVAL_MIN_MS - Date.now();
    if (waitMs > 0) {
      timer = setTimeout(updateIfDue, waitMs);
      return;
    }
    const wanted = build();
    if (wanted === applied) return;
    applied = wanted;
    appliedAt = Date.now();
    apply(wanted).catch(ignored("the call goes on with the earlier instructions"));
  }
  return {
    scheduleUpdate() {
      clearTimeout(timer);
      timer = setTimeout(updateIfDue, DEBOUNCE_MS);
    },
    dispose: () => clearTimeout(timer),
  };
}
