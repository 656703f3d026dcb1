import { ALL_FORMATS, BufferSource, Input, type InputAudioTrack } from "mediabunny";
import { SpeechError } from "../speech/speech-error";
import { transcribe } from "../speech/transcribe";

/** Describes an audio or video file by its length, picture size and transcribed English words. */
export async function describeMedia(bytes: Uint8Array, signal: AbortSignal): Promise<string> {
  using input = new Input({ source: new BufferSource(bytes), formats: ALL_FORMATS });
  if (!(await input.canRead())) throw new SpeechError("unreadable", "This is no sound or video file");
  const video = await input.getPrimaryVideoTrack();
  const audio = await input.getPrimaryAudioTrack();
  const seconds = Number((await input.computeDuration()).toFixed(1));
  const length = `${seconds} ${seconds === 1 ? "second" : "seconds"} long`;
  const kind = video
    ? `A video, ${length}, ${await video.getDisplayWidth()} × ${await video.getDisplayHeight()} pixels. What it shows was not looked at.`
    : `A sound recording, ${length}.`;
  return `${kind} ${audio ? await describeSound(audio, bytes, signal) : "It has no sound."}`;
}

async function describeSound(audio: InputAudioTrack, bytes: Uint8Array, signal: AbortSignal): Promise<string> {
  if (!(await audio.canDecode())) {
    return `Nothing was listened to: its sound is ${(await audio.getCodec()) ?? "in an unknown format"}, and only Opus and WAV can be read.`;
  }
  const words = await transcribe(bytes, signal);
  return words ? `The words heard in it: “${words}”` : "No words were heard in it.";
}
