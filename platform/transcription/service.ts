import { ignored } from "@shared/errors/ignored";
import { type Context, Hono } from "hono";
import type { SignedIn } from "../accounts/signed-in";
import type { Service } from "../platform";
import { limitBody } from "../server/limit-bodies";
import { SpeechError } from "../speech/speech-error";
import { transcribe } from "../speech/transcribe";
import { describeMedia } from "./describe-media";

const MEBIBYTE = 1024 * 1024;
const MAX_RECORDING_BYTES = 25 * MEBIBYTE;
/** The maximum file size. The app limits attachments to 100 MB. */
const MAX_MEDIA_BYTES = 100 * MEBIBYTE;

/** The maximum size of the form data besides the file. */
const FORM_BYTES = 64 * 1024;

const STATUS = { unreadable: 400, unavailable: 503 } as const;

/** Transcribes recordings, and describes attached audio and video files for the agent. */
export function openTranscription(): Service {
  const api = new Hono<SignedIn>();

  api.post("/transcription", limitUpload(MAX_RECORDING_BYTES), (context) =>
    respond(context, "audio_file", async (file, signal) => ({ text: await transcribe(file, signal) })),
  );
  for (const kind of ["audio", "video"]) {
    api.post(`/${kind}-understanding/describe`, limitUpload(MAX_MEDIA_BYTES), (context) =>
      respond(context, "files", async (file, signal) => ({
        descriptions: [{ description: await describeMedia(file, signal) }],
      })),
    );
  }

  return { api };
}

function limitUpload(maxBytes: number) {
  return limitBody(maxBytes + FORM_BYTES, `The file is larger than ${maxBytes / MEBIBYTE} MiB`);
}

/** Responds with the result of `read` for the form's file. Cancels it if the client disconnects. */
async function respond(
  context: Context<SignedIn>,
  field: string,
  read: (file: Uint8Array, signal: AbortSignal) => Promise<object>,
): Promise<Response> {
  const file = (await context.req.formData().catch(ignored("refused below")))?.get(field);
  if (!(file instanceof File)) return context.json({ message: `The form has no file named ${field}` }, 400);
  try {
    return context.json(await read(new Uint8Array(await file.arrayBuffer()), context.req.raw.signal));
  } catch (error) {
    if (error instanceof SpeechError) return context.json({ message: error.message }, STATUS[error.kind]);
    if (context.req.raw.signal.aborted) return context.body(null, 499 as 400);
    throw error;
  }
}
