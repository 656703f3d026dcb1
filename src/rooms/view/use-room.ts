import {
  type CloudRoom,
  cloudRoomSchema,
  isGroupChatRoom,
  isRoomRunActive,
  roomMessagesSchema,
} from "@shared/rooms/cloud-rooms";
import { useEffect, useMemo } from "react";
import { z } from "zod";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { isThreadWaiting } from "@/lib/threads/thread-state";
import { useAppStore } from "@/store";
import { usePolledRoomResource } from "../client/polled-resource";
import { ROOM_LIST_POLL_MS, ROOM_LIVE_POLL_MS } from "../client/polling";
import { fetchCloudRoomsApi } from "../client/request";
import { withBotNames } from "../people/member-name";
import { useRoomBots } from "../people/room-bots";
import { ROOM_MESSAGES_PAGE, useOlderRoomMessages } from "./older-messages";

const roomResponse = z.object({ room: cloudRoomSchema });

/** Fetches a room's current state. */
export async function fetchRoom(base: string): Promise<z.infer<typeof roomResponse>> {
  return roomResponse.parse(await fetchCloudRoomsApi(base));
}

export type LoadedRoom = ReturnType<typeof useRoom>;

/** Polls a room and its messages. `base` is the room's path in the rooms API. */
export function useRoom(base: string) {
  const record = usePolledRoomResource(base, roomResponse, ROOM_LIST_POLL_MS);
  const newest = usePolledRoomResource(
    `${base}/messages?top=1&limit=${ROOM_MESSAGES_PAGE}`,
    roomMessagesSchema,
    ROOM_LIVE_POLL_MS,
  );
  const older = useOlderRoomMessages(base, newest.loaded.value);
  const bots = useRoomBots();
  const loaded = record.loaded.value?.room;
  const room = useMemo(
    (): CloudRoom | undefined => loaded && { ...loaded, members: withBotNames(loaded.members, bots) },
    [loaded, bots],
  );
  const isGroupChat = room !== undefined && isGroupChatRoom(room);
  const speakerId = room?.run.speaking_session_id;
  const speaker = useAppStore(({ bots }) =>
    bots.flatMap(({ tasks }) => tasks).find(({ threadId }) => threadId === speakerId),
  );
  const isMyBot = speaker !== undefined && speaker.ownership === undefined;
  /**
   * The person who must answer the speaking bot's open request: the user, or another person who owns the bot. Nobody
   * while the page itself answers a request of the user's bot, as the approval level allows.
   */
  const awaited =
    speaker && isThreadWaiting(speaker) ? "user" : room?.run.speaker_is_asking && !isMyBot ? "owner" : undefined;
  const isAnswering = room !== undefined && isRoomRunActive(room) && (isGroupChat || awaited !== undefined);
  const lastSeq = newest.loaded.value?.last_seq ?? 0;

  const { reload } = record;
  useEffect(() => (isAnswering ? pollWhileVisible(reload, ROOM_LIVE_POLL_MS) : undefined), [isAnswering, reload]);
  useEffect(() => {
    if (isGroupChat && lastSeq > 0) void reload(); // a message may start or end a bot's turn
  }, [isGroupChat, lastSeq, reload]);

  const page = newest.loaded.value?.messages;
  const messages = useMemo(() => [...older.messages, ...(page ?? [])], [older.messages, page]);
  return { room, record, newest, older, messages, lastSeq, isGroupChat, isAnswering, awaited } as const;
}
