import type { Group } from "@/lib/records/group";

/** Whether a new group chat still shows its setup card. */
export function isGroupSetupPending({ dm, messages = [], setupCompletedAt, setupSkippedAt }: Group): boolean {
  return !dm && messages.length === 0 && setupCompletedAt === null && setupSkippedAt === null;
}
