import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { UPLOADS_DIR } from "@/lib/attachments/uploads-folder";
import type { ChatMessage } from "@/lib/records/message";
import type { BotRecord } from "../bots/bot-record";
import { listBots } from "../bots/registry";

/** The thread in which the user sent an upload. Its computer has a copy of the file. */
export interface UploadOwner {
  readonly bot: BotRecord;
  readonly threadId: string;
}

/** Finds the thread in which a file was sent. Pass `among` if other threads may have a different file of that name. */
export function findUploadOwner(name: string, among?: readonly string[]): UploadOwner | undefined {
  const path = `${UPLOADS_DIR}/${name}`;
  for (const bot of listBots()) {
    for (const [threadId, rows] of bot.messages) {
      if (among && !among.includes(threadId)) continue;
      if (rows.some((row) => hasAttachment(row, path))) return { bot, threadId };
    }
  }
  return undefined;
}

export function hasAttachment(row: ChatMessage, path: string): boolean {
  if (row.kind !== "text" || row.role !== "user" || !row.text.includes(UPLOADS_DIR)) return false;
  const { images, files } = extractAttachmentTags(row.text);
  return [...images, ...files].some((file) => file.path === path);
}
