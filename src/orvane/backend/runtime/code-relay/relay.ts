import {
  buildIdeCommand,
  IDE_PHOTO_MAX_BYTES,
  IDE_PHOTO_TYPES,
  IDE_UPLOAD_CHUNK_BYTES,
  ideCommandRequestSchema,
} from "@shared/code-remote/commands";
import type { IdePairing } from "@shared/code-remote/pairing-link";
import { ideAgentDetailSchema, ideCommandResultSchema, ideRemoteStateSchema } from "@shared/code-remote/records";
import { IdeRemoteError } from "@shared/code-remote/remote-error";
import {
  AGENT_FILE_PATTERN,
  agentFile,
  commandFile,
  HEX32_PATTERN,
  type RemoteFile,
  resultFile,
  STATE_FILE,
  TIME_ID_PATTERN,
  uploadFile,
} from "@shared/code-remote/remote-folder";
import { timeOrderedId } from "@shared/code-remote/time-ordered-id";
import { reasonOf } from "@shared/errors/reason";
import { decodeBase64, encodeBase64 } from "@shared/values/base64";
import type { Attempt } from "../../router/attempts";
import { HttpError, jsonResponse } from "../../router/responses";
import { ideHeartbeatAge, recordHeartbeat } from "./heartbeat";
import { loadMedia } from "./media";
import { requireIdePairing } from "./pairing";
import { isMissingFileError, relayFailureOf, sealedFileErrorReply } from "./relay-errors";
import { readIdeRecord, writeSealedIdeFile } from "./remote-files";

const MAX_AGENT_ID = 256;

export async function readState(): Promise<Response> {
  const pairing = await requireIdePairing();
  return respondWith(async () => {
    const state = await readIdeRecord(pairing, STATE_FILE, ideRemoteStateSchema);
    recordHeartbeat(state.at);
    return { ok: true, state };
  });
}

export async function readAgent(id: string, file: string): Promise<Response> {
  const pairing = await requireIdePairing();
  if (!id || id.length > MAX_AGENT_ID || !AGENT_FILE_PATTERN.test(file)) throw new HttpError("Unknown agent");
  return respondWith(async () => {
    const detail = await readIdeRecord(pairing, agentFile(file, id), ideAgentDetailSchema);
    return { ok: true, detail, heartbeatAgeMs: await ideHeartbeatAge(pairing) };
  });
}

/**
 * Sends a command to the paired computer. The computer runs each command id only once, so a repeated attempt uses the
 * same id. If possible, that is the attempt's own id, which survives a page reload.
 */
export async function sendCommand(body: Readonly<Record<string, unknown>>, attempt: Attempt): Promise<Response> {
  const pairing = await requireIdePairing();
  if (typeof body.agentId !== "string" || body.agentId === "") throw new HttpError("Choose an agent");
  const request = ideCommandRequestSchema.safeParse(body).data;
  if (!request) throw new HttpError("Unknown command");
  const command = orBadRequest(() => buildIdeCommand(request));
  const id = TIME_ID_PATTERN.test(attempt.id) ? attempt.id : await attempt.once("command id", async () => command.id);
  await writeSealedRecord(pairing, commandFile(id), { ...command, id });
  return jsonResponse({ id });
}

export async function uploadPhoto({ mime, data }: Readonly<Record<string, unknown>>): Promise<Response> {
  const pairing = await requireIdePairing();
  const type = IDE_PHOTO_TYPES.find((known) => known === mime);
  if (!type || typeof data !== "string" || data === "") throw new HttpError("Only photos can be attached");
  if ((data.replace(/=+$/, "").length * 3) / 4 > IDE_PHOTO_MAX_BYTES) {
    throw new HttpError("That photo is too large", 413);
  }
  const photo = orBadRequest(() => decodeBase64(data), "Only photos can be attached");
  const upload = timeOrderedId();
  const chunks = Math.max(1, Math.ceil(photo.length / IDE_UPLOAD_CHUNK_BYTES));
  for (let chunk = 0; chunk < chunks; chunk++) {
    const start = chunk * IDE_UPLOAD_CHUNK_BYTES;
    const piece = photo.subarray(start, start + IDE_UPLOAD_CHUNK_BYTES);
    await writeSealedRecord(pairing, uploadFile(upload, chunk), { data: encodeBase64(piece) });
  }
  return jsonResponse({ upload, chunks, mime: type });
}

export async function readMedia(id: string): Promise<Response> {
  const pairing = await requireIdePairing();
  if (!HEX32_PATTERN.test(id)) throw new HttpError("Unknown file");
  return respondWith(async () => {
    const media = await loadMedia(pairing, id);
    if (media) return { ok: true, ...media };
    return { ok: false, offline: false, message: "That file is too large to show on the phone." };
  });
}

/** Reads the result of a command. `done` is false until the computer has responded. */
export async function readResult(id: string): Promise<Response> {
  const pairing = await requireIdePairing();
  if (!TIME_ID_PATTERN.test(id)) throw new HttpError("Unknown command");
  try {
    const result = await readIdeRecord(pairing, resultFile(id), ideCommandResultSchema);
    return jsonResponse({ done: true, result });
  } catch (error) {
    if (isMissingFileError(error)) return jsonResponse({ done: false });
    const isBroken = error instanceof IdeRemoteError;
    const message = isBroken ? "The answer failed its integrity check." : relayFailureOf(error).message;
    return jsonResponse({ done: false, message });
  }
}

async function respondWith(read: () => Promise<object>): Promise<Response> {
  try {
    return jsonResponse(await read());
  } catch (error) {
    return sealedFileErrorReply(error);
  }
}

async function writeSealedRecord(pairing: IdePairing, file: RemoteFile, record: object): Promise<void> {
  try {
    await writeSealedIdeFile(pairing, file, record);
  } catch (error) {
    const { status, message } = relayFailureOf(error);
    throw new HttpError(message, status < 400 ? 502 : status);
  }
}

/** Runs `check` and converts an error into a 400 response with `message`, or with the error's own message. */
function orBadRequest<Result>(check: () => Result, message?: string): Result {
  try {
    return check();
  } catch (error) {
    throw new HttpError(message ?? reasonOf(error));
  }
}
