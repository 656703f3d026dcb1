import { spawnSync } from "node:child_process";
import { describe, expect, test } from "vitest";
import { speak } from "../speech/speak";
import { openTranscription } from "./service";

const hasPrograms = ["flite", "pocketsphinx_continuous"].every((program) => !spawnSync(program).error);

async function post(path: string, field: string, file: Uint8Array): Promise<{ status: number; body: object }> {
  const form = new FormData();
  form.set(field, new Blob([new Uint8Array(file)]), "recording");
  const response = await openTranscription().api?.request(path, { method: "POST", body: form });
  return { status: response?.status ?? 0, body: (await response?.json()) ?? {} };
}

describe.runIf(hasPrograms)("with the speech programs", () => {
  test("a recording is transcribed, and described with its real length", async () => {
    const recording = await speak("what can you do", "rms");
    const seconds = Number(((recording.length - 44) / 32_000).toFixed(1));
    expect(await post("/transcription", "audio_file", recording)).toEqual({
      status: 200,
      body: { text: "what can you do" },
    });
    expect(await post("/audio-understanding/describe", "files", recording)).toEqual({
      status: 200,
      body: {
        descriptions: [
          {
            description: `A sound recording, ${seconds} seconds long. The words heard in it: “what can you do”`,
          },
        ],
      },
    });
  });
});

/** A truncated WebM file that contains only the header. */
const DAMAGED = Buffer.from("1a45dfa39f4286810142f7810142f2810442f381084282847765626d42878104428581021853", "hex");

test.each([
  { file: "no sound", bytes: Buffer.from("Hello"), status: 400 },
  { file: "a damaged recording", bytes: DAMAGED, status: 400 },
  { file: "26 MiB", bytes: Buffer.alloc(26 * 1024 * 1024), status: 413 },
])("$file is refused with $status and a reason", async ({ bytes, status }) => {
  const response = await post("/transcription", "audio_file", bytes);
  expect(response).toMatchObject({ status, body: { message: expect.any(String) } });
});
