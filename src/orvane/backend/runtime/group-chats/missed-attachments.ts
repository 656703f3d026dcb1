import { groupResponders } from "@shared/rooms/responders";
import { MISSED_LIMIT } from "@shared/rooms/room-note";
import { baseName, extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { attachmentTag, ownWords } from "@/lib/attachments/request-text";
import { restoreUnsentUpload } from "../uploads/unsent-uploads";
import { isOfOtherThread } from "../uploads/upload-cache";
import { findRoomThread } from "./group-chat-list";
import { seatIdsOf } from "./group-chat-records";
import { type MemberIdentity, roomMemberIdentity, roomMembersOf } from "./transcript";

/**
 * Returns the attachment tags of earlier messages that a bot has not received: those that addressed no bot, and those
 * that addressed this one, but whose round was ended by a newer message. Files that this device no longer has or that a
 * computer has refused are left out, because a prompt that refers to them can't be sent.
 */
export async function missedAttachments(
  threadId: string,
  botId: string,
  messageId: string,
): Promise<readonly string[]> {
  const { room, thread } = findRoomThread(threadId) ?? {};
  if (!room || !thread) return [];
  const members: readonly MemberIdentity[] = roomMembersOf(room).map(roomMemberIdentity);
  const since = thread.relayedUpTo[botId] ?? 0;
  const missed = thread.userMessages.flatMap((row) => {
    if (row.at <= since || row.id === messageId || row.role !== "user" || row.kind !== "text") return [];
    const { images, files } = extractAttachmentTags(row.text);
    if (images.length + files.length === 0) return [];
    const responders = groupResponders(ownWords(row.text), members, room);
    const isForBot = responders.length === 0 || responders.some(({ id }) => id === botId);
    return isForBot ? [{ images, files }] : [];
  });
  const tags = missed
    .slice(-MISSED_LIMIT)
    .flatMap(({ images, files }) => [
      ...images.map((file) => ({ file, tag: attachmentTag("image", file.path, file.name) })),
      ...files.map((file) => ({ file, tag: attachmentTag("file", file.path, file.name) })),
    ]);
  const held = await Promise.all(tags.map(({ file }) => restoreUnsentUpload(baseName(file.path))));
  return tags.flatMap(({ tag }, index) => {
    const upload = held[index];
    return upload && !upload.isRefused && !isOfOtherThread(upload, ...seatIdsOf(thread)) ? [tag] : [];
  });
}
