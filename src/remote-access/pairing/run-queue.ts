import type { CompanionAccountState } from "@shared/bridge/remote-access";
import type { PairingRouteMode } from "./endpoints";

/** One attempt to open a pairing, which takes several calls. Runs never overlap, and only the newest waits. */
export interface PairingRun {
  readonly routeMode: PairingRouteMode;
  /** The account's state, if the caller has just received it, so that the run need not read it again. */
  readonly accountOverride?: CompanionAccountState;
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
