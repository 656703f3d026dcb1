import type { PairingRouteMode } from "./endpoints";

/** The calls that open a pairing for one attempt. Runs never overlap, so the newest one may have to wait. */
export interface PairingRun {
  readonly routeMode: PairingRouteMode;
  /** The number of the attempt. It has at most one run at a time. */
  readonly attempt: number;
}

export interface PairingRunQueue {
  active?: PairingRun;
  pending?: PairingRun;
}

export function enqueuePairingRun(queue: PairingRunQueue, run: PairingRun): "duplicate" | "queued" | "start" {
  const { attempt } = run;
  if (queue.active?.attempt === attempt || queue.pending?.attempt === attempt) return "duplicate";
  if (queue.active) {
    queue.pending = run;
    return "queued";
  }
  queue.active = run;
  return "start";
}

/** Ends the attempt's run. Returns the next one to start. */
export function advancePairingQueue(queue: PairingRunQueue, attempt: number): PairingRun | undefined {
  if (queue.active?.attempt !== attempt) return undefined;
  queue.active = queue.pending;
  queue.pending = undefined;
  return queue.active;
}

export function dropPendingRun(queue: PairingRunQueue, attempt: number): void {
  if (queue.pending?.attempt === attempt) queue.pending = undefined;
}
