import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { openMicrophone, stopTracks, watchMicLevel } from "./microphones";

export interface Recorder {
  /** Ends the recording, releases the microphone and resolves with the audio. */
  stop(): Promise<Blob>;
  /** Discards the recording and releases the microphone. */
  cancel(): void;
}

export interface RecorderOptions {
  /** Called repeatedly with the volume, from 0 to 1. */
  readonly onLevel?: (level: number) => void;
  /**
   * Called when recording has stopped early, because of the time limit or an unplugged microphone. Call `stop` then.
   */
  readonly onLimit?: () => void;
  /** Called every second with the new audio. Concatenated, the parts are the whole recording. */
  readonly onSound?: (part: Blob) => void;
}

const MAX_RECORDING_MS = 5 * 60_000;

const CHUNK_MS = 1000;

/** Recording formats in order of preference. */
const FORMATS = ["audio/webm;codecs=opus", "audio/ogg;codecs=opus", "audio/webm"];

/** Records the chosen microphone. Rejects if it cannot be opened; see `microphoneProblem`. */
export async function startRecording({ onLevel, onLimit, onSound }: RecorderOptions = {}): Promise<Recorder> {
  const stream = await openMicrophone();
  const cleanUps = [() => stopTracks(stream)];
  const releaseMicrophone = () => {
    for (const cleanUp of cleanUps.splice(0)) cleanUp();
  };
  try {
    const recorder = new MediaRecorder(stream, {
      mimeType: FORMATS.find((format) => MediaRecorder.isTypeSupported(format)),
    });
    const chunks: Blob[] = [];
    recorder.addEventListener("dataavailable", ({ data }) => {
      chunks.push(data);
      onSound?.(data);
    });
    const stopped = new Promise((resolve) => recorder.addEventListener("stop", resolve));
    recorder.start(CHUNK_MS);
    void confirmPageCloseDuring(stopped); // the recording is only in memory
    if (onLevel) cleanUps.push(watchMicLevel(stream, onLevel));
    if (onLimit) {
      const timer = setTimeout(onLimit, MAX_RECORDING_MS);
      cleanUps.push(() => clearTimeout(timer));
      for (const track of stream.getTracks()) track.addEventListener("ended", onLimit);
    }
    return {
      async stop() {
        // The recorder stops automatically when the microphone is unplugged.
        if (recorder.state !== "inactive") recorder.stop();
        releaseMicrophone();
        await stopped;
        return new Blob(chunks, { type: recorder.mimeType });
      },
      cancel() {
        if (recorder.state !== "inactive") recorder.stop();
        releaseMicrophone();
      },
    };
  } catch (error) {
    releaseMicrophone();
    throw error;
  }
}

/** The file extension for a recording's MIME type. */
export function recordingExtension({ type }: Blob): string {
  if (type.includes("ogg")) return "ogg";
  if (type.includes("mp4") || type.includes("m4a")) return "m4a";
  return type.includes("wav") ? "wav" : "webm";
}
