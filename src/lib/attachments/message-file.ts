import { translate } from "@/lib/language/translate";
import { responseErrorText } from "@/lib/local-api/local-api";

/** Identifies the message through which a referenced file or image is fetched. */
export interface MessageRef {
  readonly threadId: string;
  readonly messageId: string;
}

/** Fetches a file that a message refers to. Throws an error with a user-facing message. */
export async function fetchMessageFile(path: string, message: MessageRef, signal?: AbortSignal): Promise<Response> {
  const response = await fetch(messageFileUrl(message), {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ path }),
    signal,
  });
  if (response.ok) return response;
  throw new Error((await responseErrorText(response)) ?? translate("attach.downloadFailed"));
}

/** The URL of an image that a message refers to. */
export function messageFilePreviewUrl(message: MessageRef, path: string): string {
  return `${messageFileUrl(message)}?${new URLSearchParams({ path })}`;
}

function messageFileUrl({ threadId, messageId }: MessageRef): string {
  return `/api/threads/${encodeURIComponent(threadId)}/messages/${encodeURIComponent(messageId)}/file`;
}
