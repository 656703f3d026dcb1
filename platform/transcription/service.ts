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
/** The app uploads attachments of at most 100 MB. */
const MAX_MEDIA_BYTES = 100 * MEBIBYTE;

/** A form is a little larger than the file in it. */
const FORM_BYTES = 64 * 1024;

const STATUS = { unreadable: 400, unavailable: 503 } as const;

/** Turns recordings into text, and describes attached sound and video files for the agent. */
export function openTranscription(): Service {
  const api = new Hono<SignedIn>();

  api.post("/transcription", limited(MAX_RECORDING_BYTES), (context) =>
    respond(context, "audio_file", async (file, signal) => ({ text: await transcribe(file, signal) })),
  );
  for (const kind of ["audio", "video"]) {
    api.post(`/${kind}-understanding/describe`, limited(MAX_MEDIA_BYTES), (context) =>
      respond(context, "files", async (file, signal) => ({
        descriptions: [{ description: await describeMedia(file, signal) }],
      })),
    );
  }

  return { api };
}

function limited(maxBytes: number) {
  return limitBody(maxBytes + FORM_BYTES, `The file is larger than ${maxBytes / MEBIBYTE} MiB`);
}

/** Responds with what `read` makes of the form's file. Closing the connection cancels it. */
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
