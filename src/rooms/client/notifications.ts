import { ignored } from "@shared/errors/ignored";
import { cloudRoomSchema, type RoomMessage, type RoomSummary, roomMessagesSchema } from "@shared/rooms/cloud-rooms";
import { findRoomTokens } from "@shared/rooms/mention-tokens";
import { sessionDisplayName } from "@shared/rooms/session-label";
import { clipLine } from "@shared/values/one-line";
import { useEffect } from "react";
import { z } from "zod";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { isNativeShell } from "@/lib/bridge/bridge";
import { plainPreview } from "@/lib/conversation/preview-line";
import { canNotify } from "@/lib/notifications/system-notification";
import { closeThreadNotifications, showThreadNotification } from "@/lib/notifications/thread-notifications";
import { currentIdentity } from "@/lib/session/identity";
import type { Identity } from "@/lib/session/who-am-i";
import type { AppStore } from "@/store/app-store";
import { useStore } from "@/store/hooks";
import { buildMentionTargets } from "../people/mention-targets";
import { linkMentions, withMentionNames } from "../room-text/link-mentions";
import { fetchRoomMessagesSince } from "./catch-up";
import { readRoomPrefs, roomNotifiesMe } from "./preferences";
import { cloudRoomPath, fetchCloudRoomsApi } from "./request";
import { cloudRooms } from "./store";

const ROOM_PAGE_SIZE = 50;
const MAX_NOTIFICATIONS = 3;
const MAX_TEXT_LENGTH = 180;

/** A message to the other tabs: this tab has shown the notifications of a room up to the message `seq`. */
const notifiedSchema = z.object({ roomId: z.string(), seq: z.number() });

/** Shows a system notification when a message in a room mentions the user. Mount it once. */
export function useRoomMessageNotifications(): void {
  const store = useStore();
  // The phone app gets push notifications instead.
  useEffect(() => (isNativeShell() ? undefined : notifyOfMentions(store)), [store]);
}

/** Shows a system notification for each new mention of the user. Returns the function that stops this. */
export function notifyOfMentions(store: Pick<AppStore, "state" | "dispatch">): () => void {
  let known: ReadonlyMap<string, number> | undefined;
  // The number of the last message in each room for which another tab has shown the notifications. Each tab polls at
  // its own time, so without this, a tab would show a notification again after the user has closed it.
  const notifiedElsewhere = new Map<string, number>();
  const otherTabs = new BroadcastChannel("orvanebot.roomNotifications");
  otherTabs.onmessage = ({ data }) => {
    const { roomId, seq } = notifiedSchema.parse(data);
    notifiedElsewhere.set(roomId, seq);
  };
  const unsubscribe = cloudRooms.subscribe(({ rooms, status }, previous) => {
    if (rooms === previous.rooms && known) return;
    if (status !== "ready") return;
    const before = known;
    known = new Map(rooms.map(({ room_id, last_seq }) => [room_id, last_seq]));
    if (!before || !canNotify()) return;
    for (const room of rooms) {
      // A room that was not listed before is one that the user has just been added to. Its unread messages count as
      // new.
      const listed = before.get(room.room_id) ?? (room.unread > 0 ? 0 : room.last_seq);
      const from = Math.max(listed, notifiedElsewhere.get(room.room_id) ?? 0);
      if (room.last_seq <= from) continue;
      if (!roomNotifiesMe(readRoomPrefs(), room) || isRead(room)) continue;
      notifyOfRoom(room, from).catch(ignored("the room still shows as unread"));
    }
  });
  return () => {
    unsubscribe();
    otherTabs.close();
  };

  /** Whether the user is reading the room here, or has read it in another tab or on another device. */
  function isRead({ room_id, unread }: RoomSummary): boolean {
    const { activeView, cloudRoom, isChatCovered } = store.state();
    const isOpen = activeView === "room" && cloudRoom?.roomId === room_id;
    return isOpen ? !isChatCovered && document.hasFocus() : unread === 0;
  }

  async function notifyOfRoom(room: RoomSummary, from: number): Promise<void> {
    const me = currentIdentity();
    if (!me) return;
    const mentions = await mentionsOfMe(me, room, await missedMessages(room, from));
    if (isRead(room)) return;
    for (const message of mentions.slice(-MAX_NOTIFICATIONS)) showMessageNotification(room, message);
    otherTabs.postMessage({ roomId: room.room_id, seq: room.last_seq });
  }

  function showMessageNotification(
    { room_id: roomId, project_id: projectId, name }: RoomSummary,
    message: RoomMessage,
  ): void {
    showThreadNotification({
      tag: `orvane-room:${roomId}:${message.seq}`,
      threadId: roomId,
      title: `#${name} · ${roomSenderShortName(message)}`,
      body: clipLine(plainPreview(message.text), MAX_TEXT_LENGTH),
      onClick() {
        closeThreadNotifications(roomId);
        setAppMode("orvane");
        store.dispatch({ type: "toggleAppSettings", open: false }); // the dialog would cover the room
        store.dispatch({ type: "openCloudRoom", target: { projectId, roomId, thread: null } });
      },
    });
  }
}

/** The messages in which another member mentions the user, with names in place of the ids that mentions hold. */
async function mentionsOfMe(
  { userId, email }: Pick<Identity, "userId" | "email">,
  room: RoomSummary,
  messages: readonly RoomMessage[],
): Promise<readonly RoomMessage[]> {
  const others = messages.filter(
    ({ sender_kind, sender_user_id, text }) =>
      (sender_kind === "session" || sender_user_id !== userId) &&
      findRoomTokens(text).some(({ kind }) => kind === "mention"),
  );
  if (others.length === 0) return [];
  const { members } = await fetchCloudRoomsApi(pathOf(room))
    .then((response) => cloudRoomSchema.parse(response.room))
    .catch(ignored("the user's id and address are known without it", { members: [] }));
  const people = [{ user_id: userId, email }];
  const targets = buildMentionTargets({ userId, members, people, threads: [] });
  return others
    .filter(({ text }) => linkMentions(text, targets).mentions.some(({ self }) => self))
    .map((message) => ({ ...message, text: withMentionNames(message.text, targets) }));
}

/** The messages after `from`, including the replies in threads. */
export function missedMessages(
  room: Pick<RoomSummary, "project_id" | "room_id" | "last_seq">,
  from: number,
): Promise<readonly RoomMessage[]> {
  const path = `${pathOf(room)}/messages?limit=${ROOM_PAGE_SIZE}`;
  const readMessages = async (query: string) =>
    roomMessagesSchema.parse(await fetchCloudRoomsApi(path + query)).messages;
  return fetchRoomMessagesSince({
    from,
    to: room.last_seq,
    pageAfter: (seq) => readMessages(`&after=${seq}`),
    latestPage: () => readMessages(""),
  });
}

function pathOf({ project_id: projectId, room_id: roomId }: Pick<RoomSummary, "project_id" | "room_id">): string {
  return cloudRoomPath({ projectId, roomId });
}

function roomSenderShortName({ sender_kind, sender_label }: Pick<RoomMessage, "sender_kind" | "sender_label">): string {
  return sender_kind === "session" ? sessionDisplayName(sender_label).name : sender_label;
}
