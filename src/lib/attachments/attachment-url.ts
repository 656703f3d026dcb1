import { baseName } from "./attachment-tags";

/**
 * The download URL of an attachment, given its path in the message. Pass the message's thread unless the file's name is
 * unique: other threads may have a different file of the same name.
 */
export function attachmentUrl(path: string, threadId?: string): string {
  const url = `/api/attachments/${encodeURIComponent(baseName(path))}`;
  return threadId ? `${url}?${new URLSearchParams({ thread: threadId })}` : url;
}
