import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { parseWebhookTask } from "./webhook-task";

/** Whether a message of the person can be written anew: it is what they typed, and nothing else. */
export function isEditableText(text: string): boolean {
  const { images, files } = extractAttachmentTags(text);
  return !parseWebhookTask(text) && images.length + files.length === 0;
}
