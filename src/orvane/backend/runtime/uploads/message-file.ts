import { linkedFiles, originalPath } from "@shared/rooms/linked-files";
import { UPLOADS_DIR } from "@/lib/attachments/uploads-folder";
import { referredPath } from "@/lib/links/local-path";
import { fromDisplayWorkspacePath } from "@/lib/workspace/display-path";
import type { SessionHandle } from "@/orvane/sdk/session/session-handle";
import { HttpError } from "../../router/responses";
import { findBotByThread } from "../bots/registry";
import { findRoomSeat, findRoomThread } from "../group-chats/group-chat-list";
import { messageText, type RoomThread, seatIdsOf } from "../group-chats/group-chat-records";
import { receivedCopyOf } from "../group-chats/passed-files";
import { roomTranscript } from "../group-chats/transcript";
import { threadExecutionTarget } from "../preferences/thread-preferences";
import { requestComputer, type WakeOptions } from "../turns/computer/request-computer";
import { isComputerWakingError } from "../turns/computer/retry-while-waking";
import { type CachedUpload, getCachedUpload, isOfOtherThread } from "./upload-cache";
import { uploadResponse } from "./upload-response";

const WORKSPACE = "/workspace";

export interface NamedFile {
  readonly threadId: string;
  readonly messageId: string;
  /** The path or link as written in the message. */
  readonly address: string;
}

/**
 * Opens a file referenced in a message. For a user message, the cached upload is preferred. For a bot message, the file
 * is read from the bot's computer, and an upload with the same name is only the fallback.
 */
export async function openMessageFile(file: NamedFile, signal: AbortSignal, options?: WakeOptions): Promise<Response> {
  const { threadId, messageId, address } = file;
  const room = findRoomThread(threadId)?.thread;
  if (room) return openRoomFile(room, file, signal, options);
  const bot = findBotByThread(threadId);
  if (!bot || !address) throw new HttpError("No such file", 404);
  const rows = bot.messages.get(threadId);
  const isOwn = rows?.find(({ id }) => id === messageId)?.role === "user";
  const paths = isOwn
    ? possiblePaths([address, referredPath(address)], [UPLOADS_DIR, WORKSPACE])
    : possiblePaths([referredPath(address), address], [WORKSPACE, UPLOADS_DIR]);
  const copies = isOwn ? [] : paths.flatMap((path) => receivedCopyOf(path, rows) ?? []);
  const upload = paths.map(cachedUploadAt).find((found) => found && !isOfOtherThread(found, threadId));
  if (isOwn && upload) return uploadResponse(upload);

  try {
    return await requestComputer(
      bot,
      threadId,
      (handle) => openFirstReadable(handle.filesWithoutWaking, [...paths, ...copies], signal),
      options,
    );
  } catch (error) {
    console.warn(`[orvane attachments] message file ${address} failed:`, error);
    if (upload) return uploadResponse(upload);
    // Replace the browser's message for a network error, which does not help users.
    if (error instanceof TypeError) throw new HttpError("The bot's computer can't be reached", 404);
    const reason = error instanceof Error ? error.message : "No such file";
    const isMissing = !isOwn && /not found|no such file/i.test(reason);
    const original = isMissing ? findEarlierLink(file, paths) : undefined;
    if (original) return openMessageFile(original, signal, options);
    const place = threadExecutionTarget(bot, threadId);
    if (isMissing && place.target === "computer") {
      const device = place.deviceName || "your own computer";
      throw new HttpError(`This thread works on ${device}. Look for the file there.`, 404);
    }
    throw new HttpError(reason, 404);
  }
}

/**
 * In a group chat, a bot may link to a file that only other bots have. Finds the latest earlier message in which
 * another bot links to that file or to its copy of it.
 */
function findEarlierLink({ threadId, messageId }: NamedFile, paths: readonly string[]): NamedFile | undefined {
  const place = findRoomSeat(threadId);
  if (!place) return undefined;
  const rows = roomTranscript(place.room, place.thread);
  const index = rows.findIndex(({ id, from }) => id === messageId && from?.threadId === threadId);
  for (const row of rows.slice(0, Math.max(index, 0)).reverse()) {
    const seatId = row.from?.threadId;
    if (!seatId || seatId === threadId) continue;
    const links = linkedFiles(messageText(row));
    const link = links.find(({ path }) => paths.includes(path) || paths.includes(originalPath(path)));
    if (link) return { threadId: seatId, messageId: row.id, address: link.path };
  }
  return undefined;
}

/**
 * Opens a file from the user's own message in a room. The computer of each bot that answered the message has a copy.
 */
async function openRoomFile(
  room: RoomThread,
  file: NamedFile,
  signal: AbortSignal,
  options?: WakeOptions,
): Promise<Response> {
  const upload = cachedUploadAt(file.address);
  if (upload && !isOfOtherThread(upload, ...seatIdsOf(room))) return uploadResponse(upload);
  let failure: unknown = new HttpError("No such file", 404);
  for (const threadId of Object.values(room.seats)) {
    try {
      return await openMessageFile({ ...file, threadId }, signal, options);
    } catch (error) {
      failure = error;
    }
  }
  throw failure;
}

/** All absolute paths that the file may have, most likely first. */
function possiblePaths(written: readonly string[], folders: readonly string[]): readonly string[] {
  const paths = [...written, ...written.map(fromDisplayWorkspacePath)];
  return [...new Set(paths)].flatMap((path) =>
    path.startsWith("/") ? path : folders.map((folder) => `${folder}/${path}`),
  );
}

function cachedUploadAt(path: string): CachedUpload | undefined {
  const isUpload = path.startsWith(`${UPLOADS_DIR}/`);
  return isUpload ? getCachedUpload(path.slice(UPLOADS_DIR.length + 1)) : undefined;
}

async function openFirstReadable(
  files: SessionHandle["files"],
  paths: readonly string[],
  signal: AbortSignal,
): Promise<Response> {
  let error: unknown;
  for (const path of paths) {
    try {
      const file = await files.open(path, signal);
      console.info(`[orvane attachments] message file ${path}: ${file.headers.get("content-type")}`);
      return file;
    } catch (failure) {
      if (signal.aborted || isComputerWakingError(failure)) throw failure;
      error ??= failure;
    }
  }
  throw error;
}
