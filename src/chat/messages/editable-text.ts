import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { parseWebhookTask } from "./webhook-task";

/** Whether a user message is plain text, and so editable: no attachments and no webhook task. */
export function isEditableText(text: string): boolean {
  const { images, files } = extractAttachmentTags(text);
  return !parseWebhookTask(text) && images.length + files.length === 0;
}
