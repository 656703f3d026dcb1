import { UPLOADS_DIR } from "@/lib/attachments/uploads-folder";
import { requestComputer, type WakeOptions } from "../turns/computer/request-computer";
import { findUploadOwner } from "./find-upload-owner";
import { restoreUnsentUpload } from "./unsent-uploads";
import { type CachedUpload, isOfOtherThread, uploadCache } from "./upload-cache";
import { IMAGE_MIME_EXTENSIONS } from "./upload-names";

/**
 * Recovers an upload that is no longer cached, by downloading its copy from the computer of the thread in which it was
 * sent. `among` restricts the search to these threads.
 */
export async function recoverAttachment(
  name: string,
  { among, ...options }: WakeOptions & { readonly among?: readonly string[] } = {},
): Promise<CachedUpload | undefined> {
  const owner = findUploadOwner(name, among);
  if (!owner) return undefined;
  const { bot, threadId } = owner;
  const path = `${UPLOADS_DIR}/${name}`;
  try {
    const file = await requestComputer(bot, threadId, (handle) => handle.filesWithoutWaking.readBlob(path), options);
    const upload = await cacheCopy(name, file, threadId);
    console.info(
      `[orvane attachments] recovered ${name} from ${bot.project.name}'s computer (${upload.bytes.byteLength} bytes)`,
    );
    return upload;
  } catch (error) {
    console.warn(`[orvane attachments] could not recover ${name}:`, error);
    return undefined;
  }
}

/**
 * Returns an upload that was sent, or is being sent, in one of these threads. Ignores uploads of that name in other
 * threads.
 */
export async function findUploadOf(
  threadIds: readonly string[],
  name: string,
  options?: WakeOptions,
): Promise<CachedUpload | undefined> {
  const cached = await restoreUnsentUpload(name);
  if (cached && !isOfOtherThread(cached, ...threadIds)) return cached;
  return recoverAttachment(name, { ...options, among: threadIds });
}

/** Caches a file that was downloaded from a thread's computer. */
export async function cacheCopy(name: string, file: Blob, threadId: string): Promise<CachedUpload> {
  const extension = name.split(".").at(-1)?.toLowerCase();
  const [imageType] = [...IMAGE_MIME_EXTENSIONS].find(([, known]) => known === extension) ?? [];
  const upload = {
    name,
    mime: imageType ?? (file.type || "application/octet-stream"),
    bytes: new Uint8Array(await file.arrayBuffer()),
    at: Date.now(),
    uploaded: new Set([threadId]),
  };
  uploadCache.set(name, upload);
  return upload;
}
