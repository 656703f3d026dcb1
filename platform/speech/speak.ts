import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { runSpeechProgram } from "./speech-program";

/** The two voices that `transcribe` recognises best, one male and one female. */
export type SpeechVoice = "rms" | "slt";

/** Synthesises English speech as a mono 16-bit WAV file with 16,000 samples per second. Throws a `SpeechError`. */
export async function speak(text: string, voice: SpeechVoice = "slt", signal?: AbortSignal): Promise<Uint8Array> {
  const folder = await mkdtemp(join(tmpdir(), "orvane-speech-"));
  const [textFile, soundFile] = [join(folder, "text"), join(folder, "sound.wav")];
  try {
    await writeFile(textFile, text);
    await runSpeechProgram("flite", ["-voice", voice, "-f", textFile, "-o", soundFile], { signal });
    return await readFile(soundFile);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
