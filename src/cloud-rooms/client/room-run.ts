import type { CloudRoom } from "@shared/rooms/cloud-rooms";

export function isGroupChatRoom({ mode }: Pick<CloudRoom, "mode">): boolean {
  return mode === "group";
}

/** Whether a bot is answering or waiting for its turn. */
export function isRoomRunActive({ run }: Pick<CloudRoom, "run">): boolean {
  return run.speaking_session_id !== null || run.queued_session_ids.length > 0;
}

/** The ids of the bots that answer now and next. */
export function roomRunProgress({ run, members }: Pick<CloudRoom, "run" | "members">): {
  readonly speaking: string | undefined;
  readonly queued: readonly string[];
} {
  const botOf = (sessionId: string | null) =>
    sessionId ? members.find(({ session_id }) => session_id === sessionId)?.project_id : undefined;
  return {
    speaking: botOf(run.speaking_session_id),
    queued: run.queued_session_ids.flatMap((sessionId) => botOf(sessionId) ?? []),
  };
}
