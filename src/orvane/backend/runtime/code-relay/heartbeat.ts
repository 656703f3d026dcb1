import type { IdePairing } from "@shared/code-remote/pairing-link";
import { ideRemoteStateSchema } from "@shared/code-remote/records";
import { STATE_FILE } from "@shared/code-remote/remote-folder";
import { readIdeRecord } from "./remote-files";

interface Heartbeat {
  /** The timestamp in the computer's last known state, from the computer's clock. */
  readonly at: string;
  /**
   * When the phone first saw this timestamp, by the phone's clock. Undefined until the phone has seen a change of the
   * timestamp.
   */
  readonly changedAt: number | undefined;
  readonly checkedAt: number;
}

const IDE_STATE_RECHECK_MS = 30_000;

let heartbeat: Heartbeat | undefined;

export function recordHeartbeat(at: string): void {
  const hasChanged = heartbeat !== undefined && heartbeat.at !== at;
  heartbeat = { at, changedAt: hasChanged ? Date.now() : heartbeat?.changedAt, checkedAt: Date.now() };
}

export function forgetHeartbeat(): void {
  heartbeat = undefined;
}

/**
 * The time since the computer last wrote its state, in milliseconds; null if unknown. Once the state has changed, the
 * result does not depend on the computer's clock.
 */
export async function ideHeartbeatAge(pairing: IdePairing): Promise<number | null> {
  if (!heartbeat || Date.now() - heartbeat.checkedAt >= IDE_STATE_RECHECK_MS) {
    try {
      recordHeartbeat((await readIdeRecord(pairing, STATE_FILE, ideRemoteStateSchema)).at);
    } catch {
      if (heartbeat) heartbeat = { ...heartbeat, checkedAt: Date.now() };
    }
  }
  if (!heartbeat) return null;
  const { at, changedAt } = heartbeat;
  if (changedAt !== undefined) return Date.now() - changedAt;
  const written = Date.parse(at);
  return Number.isNaN(written) ? null : Math.max(0, Date.now() - written);
}
