import { ignored } from "@shared/errors/ignored";
import { statusOf } from "@shared/errors/status";
import type { PromptRequest } from "@shared/runtime/protocol";
import { encodeBase64 } from "@shared/values/base64";
import { type AttachedFile, baseName, extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { UPLOADS_DIR } from "@/lib/attachments/uploads-folder";
import { SdkApiError } from "@/orvane/sdk/errors";
import { isRoomSeat } from "../../bots/registry";
import type { LiveThread } from "../../threads/live-threads";
import { cacheCopy } from "../../uploads/recover-upload";
import { releaseSentUpload } from "../../uploads/unsent-uploads";
import { type CachedUpload, getCachedUpload, isOfOtherThread } from "../../uploads/upload-cache";
import { isComputerWakingError, retryWhileComputerWakes } from "../computer/retry-while-waking";
import { UnsentMessage } from "./unsent-message";

type PromptPart = PromptRequest["parts"][number];

/**
 * Uploads a message's attachments to the thread's computer and returns its images as prompt parts. Throws
 * `UnsentMessage` if a file is neither cached nor on the computer, since the message would refer to nothing.
 */
export async function uploadMessageAttachments(live: LiveThread, text: string): Promise<readonly PromptPart[]> {
  const { images, files } = extractAttachmentTags(text);
  const uploaded = [...images, ...files].filter(({ path }) => path.startsWith(`${UPLOADS_DIR}/`));
  if (uploaded.length === 0) return [];
  const {
    handle: { files: computerFiles },
    threadId,
  } = live;
  await retryWhileComputerWakes(() => computerFiles.mkdir(UPLOADS_DIR)).catch(
    ignored("it may exist already, and the upload reports a missing folder"),
  );
  const isUncertain = uploaded.some(({ path }) => {
    const cached = getCachedUpload(baseName(path));
    return !cached || (isOfOtherThread(cached, threadId) && !isRoomSeat(threadId));
  });
  const present = isUncertain ? await computerFiles.list(UPLOADS_DIR) : [];
  for (const file of uploaded) {
    const name = baseName(file.path);
    const cached = getCachedUpload(name);
    const isPresent = present.some((entry) => entry.name === name);
    if (cached && !(isPresent && isOfOtherThread(cached, threadId))) await copyToComputer(cached);
    else if (!isPresent) throw missingFileError(file);
    // This is an image of a message that is being sent again. The model receives it with the prompt, so cache it.
    else if (images.includes(file)) await cacheCopy(name, await computerFiles.readBlob(file.path), threadId);
  }
  return images.flatMap(({ path, name }) => {
    const cached = getCachedUpload(baseName(path));
    if (!cached) return [];
    const { mime, bytes } = cached;
    return { type: "file" as const, mime, url: `data:${mime};base64,${encodeBase64(bytes)}`, filename: name };
  });

  async function copyToComputer(upload: CachedUpload): Promise<void> {
    const { name, mime, bytes, uploaded: computers } = upload;
    if (computers.has(threadId)) return;
    const file = new Blob([bytes], { type: mime });
    await retryWhileComputerWakes(() => computerFiles.upload(file, UPLOADS_DIR, name), isConnectionError).catch(
      (error) => {
        upload.isRefused = statusOf(error) !== undefined && !isComputerWakingError(error);
        throw error;
      },
    );
    computers.add(threadId);
    // The next bots of a group chat need the file too, even after a reload. `playRound` deletes it at the end.
    if (!isRoomSeat(threadId)) void releaseSentUpload(name);
  }
}

/** Whether an upload got no response. The message then waits for the connection, as it does without attachments. */
function isConnectionError(error: unknown): boolean {
  return error instanceof SdkApiError && error.status === undefined && error.code !== "ABORTED";
}

function missingFileError({ name }: AttachedFile): UnsentMessage {
  return new UnsentMessage(
    "file",
    `${name} is no longer held on this device, so this message wasn't sent. Attach the file again and send it once more.`,
  );
}
