import { spawnSync } from "node:child_process";
import { expect, test } from "vitest";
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
