import { translate } from "@/lib/language/translate";
import { refusalOf } from "@/lib/local-api/local-api";

/** A message of a thread. The files and pictures that it names are fetched by it. */
export interface MessageRef {
  readonly threadId: string;
  readonly messageId: string;
}

/** Fetches a file that a message names. Fails with the reason, in words for the person. */
export async function fetchMessageFile(path: string, message: MessageRef, signal: AbortSignal): Promise<Response> {
  const response = await fetch(addressOf(message), {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ path }),
    signal,
  });
  if (response.ok) return response;
  throw new Error((await refusalOf(response)) ?? translate("attach.downloadFailed"));
}

/** Where a picture that a message names can be shown from. */
export function messageFilePreviewUrl(message: MessageRef, path: string): string {
  return `${addressOf(message)}?${new URLSearchParams({ path })}`;
}

function addressOf({ threadId, messageId }: MessageRef): string {
  return `/api/threads/${encodeURIComponent(threadId)}/messages/${encodeURIComponent(messageId)}/file`;
}
