import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type { Page } from "playwright-core";
import type { RunningApp } from "./app";

/** Gives the bot Juno a thread with many questions and multi-line replies. Restarts the app to load it. */
export async function writeLongThread(app: RunningApp, page: Page, questions: number): Promise<void> {
  const sessionID = await page.evaluate(async () => {
    const { orvaneSdk: sdk } = window;
    if (!sdk) throw new Error("The app is not ready");
    const bots = (await sdk.projects.list()) as { project_id: string; name: string }[];
    const botId = bots.find(({ name }) => name === "Juno")?.project_id ?? "";
    const { session_id } = (await sdk.projects.createSession(botId)) as { session_id: string };
    const session = sdk.session(botId, session_id);
    const ready = await session.ensureReady();
    return ready.opencodeSessionId ?? "";
  });
  const lines = Array.from({ length: questions }, (_, index) => [
    message(sessionID, index * 2, `Question ${index}, in some words`),
    message(sessionID, index * 2 + 1, `Answer ${index}. ${"It takes a few lines to say all of that. ".repeat(8)}`),
  ])
    .flat()
    .map((value) => `${JSON.stringify({ id: value.info.id, value })}\n`);
  await app.restart((data) => {
    const folder = join(data, "conversations");
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(join(folder, `${sessionID}.jsonl`), lines.join(""));
  });
  await page.reload();
}

function message(sessionID: string, number: number, text: string): RuntimeMessage {
  const id = `msg_${String(number).padStart(8, "0")}`;
  const created = Date.now() - 3_600_000 + number * 1000;
  const part = { type: "text", text, id: `prt_${number}`, messageID: id, sessionID } as const;
  if (number % 2 === 0) return { info: { id, sessionID, role: "user", time: { created } }, parts: [part] };
  const time = { created, completed: created + 500 };
  return { info: { id, sessionID, role: "assistant", time, finish: "stop" }, parts: [part] };
}
