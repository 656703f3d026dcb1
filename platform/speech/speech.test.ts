import { spawnSync } from "node:child_process";
import { expect, test } from "vitest";
import { readSound } from "./read-sound";
import { speak } from "./speak";
import { transcribe } from "./transcribe";

const hasPrograms = ["flite", "pocketsphinx_continuous"].every((program) => !spawnSync(program).error);

test.runIf(hasPrograms)("hears what the speaker says, and nothing in silence", async () => {
  const sentence = "please write a short summary of the meeting";
  expect(await transcribe(await speak(sentence, "rms"))).toBe(sentence);
  const silence = await speak("");
  expect(await transcribe(silence)).toBe("");
});

test.runIf(hasPrograms)("stops listening when it is cancelled", async () => {
  const recording = await speak("tell me a long story ".repeat(30));
  await expect(transcribe(recording, AbortSignal.timeout(300))).rejects.toThrow("aborted");
});

test("says why it cannot read a file", async () => {
  await expect(transcribe(Buffer.from("no sound at all"))).rejects.toMatchObject({ kind: "unreadable" });
});

test("refuses a small file that would be hours of sound", async () => {
  const file = Buffer.alloc(2044, 128);
  file.write("RIFF\0\0\0\0WAVEfmt \x10\0\0\0\x01\0\x01\0", "latin1"); // PCM, one channel
  file.writeUInt32LE(file.length - 8, 4);
  for (const at of [24, 28]) file.writeUInt32LE(1, at); // Samples per second and bytes per second.
  file.writeUInt16LE(1, 32);
  file.writeUInt16LE(8, 34); // Bits per sample.
  file.write("data", 36);
  file.writeUInt32LE(2000, 40);
  await expect(readSound(file)).rejects.toThrow("1 Hz");
});
