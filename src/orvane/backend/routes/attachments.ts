import { ignored } from "@shared/errors/ignored";
import { UPLOADS_DIR } from "@/lib/attachments/uploads-folder";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost } from "../router/router";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { findRoomThread } from "../runtime/group-chats/group-chat-list";
import { seatIdsOf } from "../runtime/group-chats/group-chat-records";
import { wakeOptionsOf } from "../runtime/turns/computer/request-computer";
import { findUploadOwner } from "../runtime/uploads/find-upload-owner";
import { readPersistedImage } from "../runtime/uploads/persisted-images";
import { findUploadOf, recoverAttachment } from "../runtime/uploads/recover-upload";
import {
  deleteUnsentUpload,
  persistUnsentUpload,
  restoreUnsentUpload,
  takenUploadNames,
} from "../runtime/uploads/unsent-uploads";
import { MAX_ATTACHMENT_BYTES, MAX_UPLOAD_BYTES, pruneUploadCache, uploadCache } from "../runtime/uploads/upload-cache";
import { IMAGE_MIME_EXTENSIONS, sanitizeUploadName } from "../runtime/uploads/upload-names";
import { uploadResponse } from "../runtime/uploads/upload-response";

/** Routes for message attachments. An attachment stays on this device until a message that references it is sent. */
export function registerAttachmentRoutes(): void {
  registerPost("/api/attachments", async ({ request }) => {
    pruneUploadCache();
    const mime = contentTypeOf(request);
    const extension = IMAGE_MIME_EXTENSIONS.get(mime);
    if (!extension) throw new HttpError("Only PNG, JPEG, GIF or WebP images can be attached", 415);
    const bytes = await readBytes(request);
    if (bytes.byteLength === 0) throw new HttpError("Empty image");
    if (bytes.byteLength > MAX_ATTACHMENT_BYTES) throw new HttpError("Images must be 10 MB or smaller", 413);
    const path = await storeUpload(`${crypto.randomUUID()}.${extension}`, mime, bytes);
    return jsonResponse({ path, mime, bytes: bytes.byteLength });
  });

  registerPost("/api/files", async ({ request, url }) => {
    pruneUploadCache();
    await ensureBotsLoaded().catch(ignored("then only the stored names count as taken"));
    const bytes = await readBytes(request);
    if (bytes.byteLength === 0) throw new HttpError("Empty file");
    if (bytes.byteLength > MAX_UPLOAD_BYTES) throw new HttpError("Files must be 100 MB or smaller", 413);
    const storedNames = await takenUploadNames();
    const name = sanitizeUploadName(url.searchParams.get("name") ?? "file");
    const path = await storeUpload(
      uniqueName(name, storedNames),
      contentTypeOf(request) || "application/octet-stream",
      bytes,
    );
    return jsonResponse({ path, name, bytes: bytes.byteLength });
  });

  registerGet("/api/attachments/:name", async ({ params: { name }, url }) => {
    pruneUploadCache();
    const threadId = url.searchParams.get("thread");
    const found = threadId ? await readThreadUpload(threadId, name, url) : await readUpload(name, url);
    if (!found) throw new HttpError("That attachment is no longer cached on this device", 404);
    const response = uploadResponse(found);
    response.headers.set("cache-control", "private, max-age=3600");
    return response;
  });

  registerDelete("/api/attachments/:name", async ({ params: { name } }) => {
    pruneUploadCache();
    uploadCache.delete(name);
    await deleteUnsentUpload(name);
    return jsonResponse({ ok: true });
  });
}

function contentTypeOf(request: Request): string {
  return (request.headers.get("content-type")?.split(";")[0] ?? "").trim().toLowerCase();
}

async function readBytes(request: Request): Promise<Uint8Array<ArrayBuffer>> {
  return new Uint8Array(await request.arrayBuffer());
}

/** Stores an upload locally and returns the path it will have on the thread's computer. */
async function storeUpload(name: string, mime: string, bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const upload = { name, mime, bytes, at: Date.now(), uploaded: new Set<string>() };
  uploadCache.set(name, upload);
  await persistUnsentUpload(upload);
  return `${UPLOADS_DIR}/${name}`;
}

/** Returns `name`, with a suffix added if an earlier upload already uses it. */
function uniqueName(name: string, storedNames: readonly string[]): string {
  if (!uploadCache.has(name) && !findUploadOwner(name) && !storedNames.includes(name)) return name;
  const dot = name.lastIndexOf(".");
  const end = dot > 0 ? dot : name.length;
  return uniqueName(`${name.slice(0, end)}-${Date.now().toString(36)}${name.slice(end)}`, storedNames);
}

async function readThreadUpload(threadId: string, name: string, url: URL) {
  await ensureBotsLoaded();
  const room = findRoomThread(threadId)?.thread;
  return findUploadOf(room ? seatIdsOf(room) : [threadId], name, wakeOptionsOf(url));
}

async function readUpload(name: string, url: URL) {
  // Try local storage first: recovering the file may wake a computer.
  const stored = (await restoreUnsentUpload(name)) ?? (await readPersistedImage(name));
  if (stored) return stored;
  await ensureBotsLoaded();
  return recoverAttachment(name, wakeOptionsOf(url));
}
