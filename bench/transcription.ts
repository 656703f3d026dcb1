import { readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { startApp } from "../e2e/app";
import { runTurn } from "../e2e/bot-turns";
import { setUpBot } from "../e2e/conversation";
import { speakInto } from "../e2e/speech";
import type { Bot } from "../src/lib/records/bot";
import { type Benchmark, median } from "./benchmark";

const RUNS = 3;
/** A text that takes about ten minutes to speak. */
const LONG_TEXT = "we talked about the new kitchen and decided to open the house in june. ".repeat(150);

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a reply while ten minutes of speech are transcribed against one alone",
    limit: 1.2,
    async measure() {
      const app = await startApp();
      try {
        const page = await app.signIn();
        const bot = await setUpBot(app, page, "Listener");
        const alone = await timeReply(page, bot);
        const file = join(tmpdir(), `orvane-speech-${process.pid}.wav`);
        speakInto(file, LONG_TEXT);
        const recording = readFileSync(file);
        rmSync(file);
        const token = await page.evaluate(() => window.orvaneSdk?.config.getToken());
        const form = new FormData();
        form.set("audio_file", new Blob([recording]), "dictation.wav");
        let isOver = false;
        const transcribed = fetch(`${app.platform}/v1/transcription`, {
          method: "POST",
          headers: { authorization: `Bearer ${token}` },
          body: form,
        }).then((response) => {
          isOver = true;
          if (!response.ok) throw new Error(`The transcription failed with ${response.status}`);
        });
        const during = await timeReply(page, bot);
        if (isOver) throw new Error("The transcription ended before the replies");
        await transcribed;
        return during / alone;
      } finally {
        await app.stop();
      }
    },
  },
];

async function timeReply(page: Page, bot: Bot): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) times.push(await runTurn(page, bot, "answer in 100 words"));
  return median(times);
}
