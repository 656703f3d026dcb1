import type { CachedUpload } from "./upload-cache";

export function uploadResponse({ bytes, mime }: Pick<CachedUpload, "bytes" | "mime">): Response {
  return new Response(bytes, { headers: { "content-type": mime, "content-length": String(bytes.byteLength) } });
}
