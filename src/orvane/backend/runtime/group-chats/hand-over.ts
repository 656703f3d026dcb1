import { statusOf } from "@shared/errors/status";
import type { RelayedLine, RoomRunRequest } from "@shared/rooms/relay";
import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { prefixedModelId } from "@/lib/models/model-id";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { type CallOptions, cloudApi } from "../../platform/cloud-api";
import { findBot } from "../bots/registry";
import { threadModel } from "../preferences/thread-preferences";
import { localTurnOf, relayRunOf, stopCountOf } from "./group-chat-activity";
import { changeRoomThread, findRoomThread, type RoomThreadPlace } from "./group-chat-list";
import { isNote } from "./group-chat-records";
import { missedAttachments } from "./missed-attachments";
import { repliedFiles } from "./passed-files";
import { addNote } from "./publish";
import { isRelayPaused, isRelayUnavailableError, pauseRelay, roomRunPath } from "./relay";
import { followAcceptedMessage, followUnconfirmedMessage } from "./relay-runs";
import { markAsUnrelayed, markUnaddressedAsUnrelayed, receivedUpTo } from "./relayed-conversation";
import {
  type MemberIdentity,
  quotedText,
  roomMemberIdentity,
  roomMembersOf,
  roomTranscript,
  senderOf,
  textForBots,
} from "./transcript";

const HAND_OVER_TIMEOUT: CallOptions = { timeoutMs: 15_000 };
/** The maximum number of earlier messages that a request contains if the relay lacks some of them. */
const SEED_LIMIT = 30;

/**
 * Sends a message to the relay. Returns false if the page must run the turns itself. If the relay may have received the
 * message, it returns true, because otherwise the bots would answer twice.
 */
export async function handOverRoomMessage(
  threadId: string,
  responders: readonly MemberIdentity[],
  message: TextMessage,
): Promise<boolean> {
  markUnaddressedAsUnrelayed(threadId, message.id);
  const place = findRoomThread(threadId);
  if (!place || isRelayPaused() || localTurnOf(place.room.id)) return false;
  const stopCount = stopCountOf(place.room.id);
  const { images, files } = extractAttachmentTags(message.text);
  if (images.length + files.length > 0) return false;
  // The relay can't deliver files.
  if (responders.some(({ id }) => repliedFiles(place, id, message).length > 0)) return false;
  const missed = await Promise.all(responders.map(({ id }) => missedAttachments(threadId, id, message.id)));
  if (missed.flat().length > 0) return false;
  const { name } = place.room;
  const request = roomRunRequest(place, responders, message);
  const { unrelayedId } = place.thread;
  if (unrelayedId) changeRoomThread(threadId, () => ({ unrelayedId: undefined }));
  let unconfirmed: unknown;
  // The relay answers a message only once, so sending it again is safe.
  for (let attempt = 0; attempt < 2; attempt++) {
    try {
      const response = await cloudApi.post(`${roomRunPath(threadId)}/messages`, request, HAND_OVER_TIMEOUT);
      const isStopped = stopCountOf(place.room.id) !== stopCount;
      followAcceptedMessage(threadId, { message, responderCount: responders.length, isStopped }, response);
      return true;
    } catch (error) {
      const status = statusOf(error);
      if (status === 502 || status === 504) {
        unconfirmed = error;
        continue;
      }
      pauseRelay();
      if (unrelayedId) markAsUnrelayed(threadId, unrelayedId);
      if (unconfirmed) break; // the relay may have received the first request
      if (!isRelayUnavailableError(error)) {
        console.warn(`[orvane rooms] ${name}: Orvane refused the hand-over, relaying here:`, error);
      }
      return false;
    }
  }
  console.error(`[orvane rooms] ${name}: Orvane did not confirm a message:`, unconfirmed);
  const first = findBot(responders[0]?.id ?? "");
  const text = "Orvane did not confirm this message. If nobody answers in a minute, send it again.";
  addNote(threadId, { text, from: first && senderOf(first) });
  markAsUnrelayed(threadId, unrelayedId ?? message.id);
  followUnconfirmedMessage(threadId);
  return true;
}

function roomRunRequest(
  { room, thread }: RoomThreadPlace,
  responders: readonly MemberIdentity[],
  message: TextMessage,
): RoomRunRequest {
  const members = roomMembersOf(room).map((bot) => {
    const { id, name, hidden } = roomMemberIdentity(bot);
    const seat = thread.seats[id];
    const model = threadModel(bot, seat ?? "");
    return {
      bot_id: id,
      name,
      ...(bot.agent?.name && { agent: bot.agent.name }),
      ...(seat && { session_id: seat }),
      ...(model && { model: prefixedModelId(model) }),
      ...(hidden && { hidden: true }),
    };
  });
  const isKnown = thread.relay === "server" && !thread.unrelayedId;
  const seed = isKnown ? [] : conversationForRelay({ room, thread }, message.id);
  return {
    room: { id: room.id, name: room.name, bulletin: room.bulletin },
    members,
    message: { id: message.id, text: textForBots({ room, thread }, message), at: message.at },
    responders: responders.map(({ id }) => id),
    ...(seed.length > 0 && { seed, relayed_up_to: receivedUpTo(thread) }),
  };
}

function conversationForRelay(place: RoomThreadPlace, exceptId: string): RelayedLine[] {
  const { speaking } = relayRunOf(place.thread.threadId) ?? {};
  // Leave out the unfinished reply of the speaking bot. The relay adds this reply itself.
  const isUnfinished = ({ from, at }: ChatMessage) =>
    speaking != null && from?.botId === speaking.bot_id && at >= speaking.since;
  const lines = roomTranscript(place.room, place.thread).flatMap((row) => {
    const text = isNote(row) || row.id === exceptId || isUnfinished(row) ? "" : quotedText(place, row);
    const from = row.from ? { bot_id: row.from.botId, name: row.from.name } : null;
    return text ? [{ id: row.id, from, text, at: row.at }] : [];
  });
  return lines.slice(-SEED_LIMIT);
}
