import { type LinkedFile, linkedFiles, originalPath } from "@shared/rooms/linked-files";
import { mentionedInReply } from "@shared/rooms/mentions";
import { type AttachedFile, baseName, extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { attachmentTag } from "@/lib/attachments/request-text";
import type { ChatMessage, MessageSender, TextMessage } from "@/lib/records/message";
import { findBot } from "../bots/registry";
import type { LiveThread } from "../threads/live-threads";
import { requestComputer } from "../turns/computer/request-computer";
import { hasAttachment } from "../uploads/find-upload-owner";
import { findUploadOf } from "../uploads/recover-upload";
import { findRoomSeat, type RoomThreadPlace } from "./group-chat-list";
import { isNote, messageText, seatIdsOf } from "./group-chat-records";
import { type MemberIdentity, roomTranscript } from "./transcript";

/** A file of an earlier message that a bot gets with its prompt: the user's attachment, or one that a bot has made. */
type PassedFile = (AttachedFile & { readonly kind: "image" | "file" }) | MadeFile;
type MadeFile = LinkedFile & { readonly kind: "made"; readonly madeBy: MessageSender };

/** Returns the files of the message to which the user replies, except those that the bot has. */
export function repliedFiles(place: RoomThreadPlace, botId: string, { replyToId }: TextMessage): readonly PassedFile[] {
  if (replyToId === undefined) return [];
  const target = roomTranscript(place.room, place.thread).find(({ id }) => id === replyToId);
  if (target?.kind !== "text" || target.from?.botId === botId) return [];
  return target.from ? madeFiles(messageText(target), target.from) : missingAttachments(place, botId, target);
}

/** Returns the attachments of a user's message that the bot has not received. */
function missingAttachments({ thread }: RoomThreadPlace, botId: string, { text }: TextMessage) {
  const received = findBot(botId)?.messages.get(thread.seats[botId] ?? "") ?? [];
  const { images, files } = extractAttachmentTags(text);
  return [
    ...images.map((file) => ({ ...file, kind: "image" as const })),
    ...files.map((file) => ({ ...file, kind: "file" as const })),
  ].filter(({ path }) => !received.some((row) => hasAttachment(row, path)));
}

/**
 * Returns the files that a bot passes on to another bot: the files that its reply links to, and its own copies of the
 * user's attachments, because the bot may have edited them.
 */
export function handedOverFiles(
  place: RoomThreadPlace,
  botId: string,
  message: TextMessage,
  reply: string,
  from: MessageSender,
): readonly PassedFile[] {
  const copies = missingAttachments(place, botId, message).map((file) => ({ ...file, path: pathAt(from, file.path) }));
  return madeFiles(reply, from, copies);
}

/** The path of an attachment on a bot's computer. It differs from `path` if the bot got the file with a hand-over. */
function pathAt({ botId, threadId = "" }: MessageSender, path: string): string {
  return receivedCopyOf(path, findBot(botId)?.messages.get(threadId)) ?? path;
}

/**
 * The path of a bot's newest copy of another bot's file. `path` is that of the original, by which the bot may refer to
 * its copy.
 */
export function receivedCopyOf(path: string, rows: readonly ChatMessage[] = []): string | undefined {
  const files = rows.flatMap((row) =>
    row.kind === "text" && row.role === "user" ? extractAttachmentTags(row.text).files : [],
  );
  return files.findLast((file) => originalPath(file.path) === path)?.path;
}

/**
 * Adds the files of earlier hand-overs that the bot has missed, because it was already waiting for its turn or because
 * a newer message of the user came first.
 */
export function withMissedFiles(
  files: readonly PassedFile[],
  { room, thread }: RoomThreadPlace,
  member: MemberIdentity,
): readonly PassedFile[] {
  const since = thread.relayedUpTo[member.id] ?? 0;
  const all = [...files];
  for (const row of roomTranscript(room, thread)) {
    const { id, at, from } = row;
    if (at <= since || !from || from.botId === member.id || isNote(row)) continue;
    if (mentionedInReply(messageText(row), [member]).length === 0) continue;
    const rows = findBot(from.botId)?.messages.get(from.threadId ?? "") ?? [];
    const request = rows.findIndex((other) => other.id === id);
    const prompt = rows.findLastIndex(({ role }, index) => role === "user" && index < request);
    const replies = rows.slice(prompt + 1).filter(({ role }) => role === "bot");
    const isKnown = ({ path }: LinkedFile) =>
      all.some((file) => file.kind === "made" && file.path === path && file.madeBy.botId === from.botId);
    all.push(...madeFiles(replies.map(messageText).join("\n"), from).filter((file) => !isKnown(file)));
  }
  return all;
}

function madeFiles(text: string, madeBy: MessageSender, attached?: readonly AttachedFile[]): readonly MadeFile[] {
  return linkedFiles(text, attached).map((file) => ({ ...file, kind: "made", madeBy }));
}

/** Makes the files available to a bot. Returns their attachment tags, without the files that can't be read any more. */
export async function passFiles(live: LiveThread, files: readonly PassedFile[]): Promise<readonly string[]> {
  const { thread } = findRoomSeat(live.threadId) ?? {};
  const among = thread ? seatIdsOf(thread) : [];
  const tags = await Promise.all(
    files.map(async (file) => {
      if (file.kind === "made")
        return (await copyToBot(live, file)) ? attachmentTag("file", file.copyPath, file.name) : [];
      const name = baseName(file.path);
      const upload = await findUploadOf(among, name);
      return upload && !upload.isRefused ? attachmentTag(file.kind, file.path, file.name) : [];
    }),
  );
  return tags.flat();
}

/** Returns whether the file could be copied. */
async function copyToBot({ handle }: LiveThread, { path, copyPath, madeBy }: LinkedFile & { madeBy: MessageSender }) {
  const owner = findBot(madeBy.botId);
  if (!owner) return false;
  try {
    const read = ({ filesWithoutWaking }: LiveThread["handle"]) =>
      filesWithoutWaking.readBlob(path).catch((error) => {
        const copy = pathAt(madeBy, path);
        if (copy === path) throw error;
        return filesWithoutWaking.readBlob(copy);
      });
    await handle.files.write(copyPath, await requestComputer(owner, madeBy.threadId ?? "", read));
    return true;
  } catch (error) {
    console.warn(`[orvane rooms] could not copy ${path} from ${owner.project.name}:`, error);
    return false;
  }
}
