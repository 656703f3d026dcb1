import { UPLOADS_FOLDER } from "@/lib/attachments/uploads-folder";
import { referredPath } from "@/lib/links/local-path";
import { fromDisplayWorkspacePath } from "@/lib/workspace/display-path";
import type { SessionHandle } from "@/orvane/sdk/session/session-handle";
import { HttpError } from "../../router/responses";
import { findBotByThread } from "../bots/registry";
import { liveRecordFor } from "../threads/live-threads";
import { isComputerWakingError, retryWhileComputerWakes } from "../threads/retry-while-waking";
import { type CachedUpload, getCachedUpload } from "./upload-cache";
import { uploadResponse } from "./upload-response";

const WORKSPACE = "/workspace";

export interface NamedFile {
  readonly threadId: string;
  readonly messageId: string;
  /** As the message writes it. */
  readonly address: string;
}

/**
 * Opens a file that a message names. What the person attached is at hand here. A bot speaks of its own computer, where
 * the file is read afresh, whatever the person has uploaded under the same name; only when it is not there, the upload
 * is meant.
 */
export async function openMessageFile(file: NamedFile, signal: AbortSignal): Promise<Response> {
  const { threadId, messageId, address } = file;
  const bot = findBotByThread(threadId);
  if (!bot || !address) throw new HttpError("No such file", 404);
  const isOwn = bot.messages.get(threadId)?.find(({ id }) => id === messageId)?.role === "user";
  const paths = isOwn
    ? possiblePaths([address, referredPath(address)], [UPLOADS_FOLDER, WORKSPACE])
    : possiblePaths([referredPath(address), address], [WORKSPACE, UPLOADS_FOLDER]);
  const upload = paths.map(uploadAt).find((found) => found !== undefined);
  if (isOwn && upload) return uploadResponse(upload);

  const { files } = liveRecordFor(bot, threadId).handle;
  try {
    return await retryWhileComputerWakes(() => openFirst(files, paths, signal));
  } catch (problem) {
    console.warn(`[orvane attachments] message file ${address} failed:`, problem);
    if (upload) return uploadResponse(upload);
    // The browser's own words for a lost connection say nothing to a person.
    if (problem instanceof TypeError) throw new HttpError("The bot's computer can't be reached", 404);
    throw new HttpError(problem instanceof Error ? problem.message : "No such file", 404);
  }
}

/** Every path that may be meant, the likeliest first. */
function possiblePaths(written: readonly string[], folders: readonly string[]): readonly string[] {
  const paths = [...written, ...written.map(fromDisplayWorkspacePath)];
  return [...new Set(paths)].flatMap((path) =>
    path.startsWith("/") ? path : folders.map((folder) => `${folder}/${path}`),
  );
}

function uploadAt(path: string): CachedUpload | undefined {
  const isUpload = path.startsWith(`${UPLOADS_FOLDER}/`);
  return isUpload ? getCachedUpload(path.slice(UPLOADS_FOLDER.length + 1)) : undefined;
}

async function openFirst(
  files: SessionHandle["files"],
  paths: readonly string[],
  signal: AbortSignal,
): Promise<Response> {
  let problem: unknown;
  for (const path of paths) {
    try {
      const file = await files.open(path, signal);
      console.info(`[orvane attachments] message file ${path}: ${file.headers.get("content-type")}`);
      return file;
    } catch (failure) {
      if (signal.aborted || isComputerWakingError(failure)) throw failure;
      problem ??= failure;
    }
  }
  throw problem;
}
