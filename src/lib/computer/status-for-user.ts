import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { currentIdentity } from "@/lib/session/identity";

/** The status fields for an account with which this computer is not paired. */
const NOT_PAIRED = {
  ...{ paired: false, connection: "offline" },
  ...{ halted: false, stopping: false, stopConfirmed: null },
  ...{ folders: [], currentAction: null, actions: [] },
};

/**
 * Hides the pairing of another user's account, which the shell keeps after a sign-out. The signed-in user must connect
 * this computer themselves.
 */
export function statusForUser<Status extends Pick<LocalComputerStatus, "userId" | "deviceIdsOfOthers">>(
  status: Status,
): Status {
  const user = currentIdentity(); // still undefined right after a page load
  const isOwn = !status.userId || !user || status.userId === user.userId;
  if (isOwn) return status;
  // The user's threads still refer to the id with which they had paired this computer.
  return { ...status, ...NOT_PAIRED, deviceId: status.deviceIdsOfOthers?.[user.userId] ?? null };
}
