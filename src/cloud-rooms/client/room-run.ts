import type { CloudRoom } from "@shared/rooms/cloud-rooms";

export function isGroupChatRoom({ mode }: Pick<CloudRoom, "mode">): boolean {
  return mode === "group";
}

/** Whether a bot is answering or waiting for its turn. */
export function isRoomRunActive({ run }: Pick<CloudRoom, "run">): boolean {
  return run.speaking_session_id !== null || run.queued_session_ids.length > 0;
}
