import { baseName } from "./attachment-tags";

/** The download URL of an attachment, given its path in the message. */
export function attachmentUrl(path: string): string {
  return `/api/attachments/${encodeURIComponent(baseName(path))}`;
}
