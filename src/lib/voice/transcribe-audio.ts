import { z } from "zod";
import { ApiError } from "@/lib/local-api/local-api";
import { getToken, recoverAuth } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { recordingExtension } from "./recorder";

const MAX_BYTES = 25 * 1024 * 1024;
const TIMEOUT_MS = 120_000;

const responseSchema = z
  .object({ text: z.string().catch(""), message: z.string().catch(""), error: z.string().catch("") })
  .catch({ text: "", message: "", error: "" });

/**
 * Transcribes a recording on the platform. Returns an empty text for silence. Rejects with an `ApiError` that has a
 * user-facing message.
 */
export async function transcribeAudio(recording: Blob): Promise<string> {
  if (recording.size === 0) return "";
  if (recording.size > MAX_BYTES) throw new ApiError("That recording is too long to transcribe.", 413);
  const first = await postRecording(recording);
  if (first.status !== 401) return readTranscription(first);
  if (!(await recoverAuth())) throw new ApiError("Your Orvane session ended — sign in again", 401);
  return readTranscription(await postRecording(recording));
}

async function postRecording(recording: Blob): Promise<Response> {
  const token = await getToken();
  if (!token) throw new ApiError("Sign in to Orvane to continue", 401);
  const form = new FormData();
  form.set("audio_file", recording, `dictation.${recordingExtension(recording)}`);
  return fetch(`${APP_CONFIG.backendUrl}/transcription`, {
    method: "POST",
    headers: { authorization: `Bearer ${token}` },
    body: form,
    signal: AbortSignal.timeout(TIMEOUT_MS),
  }).catch(throwTranscriptionError);
}

async function readTranscription(response: Response): Promise<string> {
  const body: unknown = await response
    .json()
    .catch((error) => (response.ok ? throwTranscriptionError(error) : undefined));
  const { text, message, error } = responseSchema.parse(body);
  if (response.ok) return text.trim();
  const status = `${response.status} ${response.statusText}`.trim();
  throw new ApiError(message || error || status, response.status);
}

function throwTranscriptionError(error: Error): never {
  if (error.name === "TimeoutError") {
    throw new ApiError("Transcription took too long. Try a shorter recording.", 504);
  }
  throw new ApiError(error.message, 502);
}
