import { baseName } from "./attachment-tags";

/** Where an attached file can be had from, by the path that the message gives it. */
export function attachmentUrl(path: string): string {
  return `/api/attachments/${encodeURIComponent(baseName(path))}`;
}
