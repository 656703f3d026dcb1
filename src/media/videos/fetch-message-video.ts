import { ignored } from "@shared/errors/ignored";
import { fetchMessageFile, type MessageRef } from "@/lib/attachments/message-file";
import { translate } from "@/lib/language/translate";

const VIDEO_FETCH_LIMIT = 25 * 1024 * 1024;
const PLAYABLE_TYPES: readonly string[] = ["video/mp4", "video/webm", "video/quicktime", "video/x-m4v"];

/** Fetches a message's video. It rejects an oversized or unplayable one without downloading all of it. */
export async function fetchMessageVideo(path: string, message: MessageRef, signal: AbortSignal): Promise<Blob> {
  const { headers, body } = await fetchMessageFile(path, message, signal);
  const type = (headers.get("content-type")?.split(";")[0] ?? "").trim().toLowerCase();
  const error = validateVideo(type, Number(headers.get("content-length")));
  if (error !== undefined) {
    void body?.cancel();
    throw new Error(error);
  }
  return new Blob(body ? await readWithLimit(VIDEO_FETCH_LIMIT, body, signal) : [], { type });
}

function validateVideo(type: string, length: number): string | undefined {
  if (!PLAYABLE_TYPES.includes(type)) return translate("attach.videoUnavailable");
  return length > VIDEO_FETCH_LIMIT ? translate("attach.fileTooLarge") : undefined;
}

async function readWithLimit(
  limit: number,
  body: ReadableStream<Uint8Array<ArrayBuffer>>,
  signal: AbortSignal,
): Promise<Uint8Array<ArrayBuffer>[]> {
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  let size = 0;
  const reader = body.getReader();
  try {
    for (;;) {
      const { done, value } = await reader.read();
      signal.throwIfAborted();
      if (done) return chunks;
      size += value.byteLength;
      if (size > limit) throw new Error(translate("attach.fileTooLarge"));
      chunks.push(value);
    }
  } finally {
    void reader.cancel().catch(ignored("the response is no longer needed"));
  }
}
