import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import type { Routine, RoutineRun, Schedule } from "../src/lib/records/routine";
import { type RunningApp, startApp } from "./app";
import { callApi, setUpBot } from "./conversation";

let app: RunningApp;
let page: Page;
let bot: Bot;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  bot = await setUpBot(app, page, "Tick");
  await page.evaluate(() => {
    const runs: RoutineRun[] = [];
    Object.assign(window, { runFrames: runs });
    new EventSource("/api/events").onmessage = ({ data }) => {
      const frame = JSON.parse(data);
      if (frame.kind === "routine.run") runs.push(frame.run);
    };
  });
});
afterAll(() => app?.stop());

/** The statuses that the page was told about a routine's runs, without asking. */
async function statusesOf(routine: Routine): Promise<readonly string[]> {
  return page.evaluate(
    (id) =>
      (window as unknown as { runFrames: RoutineRun[] }).runFrames
        .filter(({ routineId }) => routineId === id)
        .map(({ status }) => status),
    routine.id,
  );
}

async function createRoutine(name: string, prompt: string, schedule: Schedule, more = {}): Promise<Routine> {
  const input = { botId: bot.id, name, prompt, schedule, resultsThreadId: null, ...more };
  const { routine } = (await callApi(page, "POST", "/api/routines", input)) as unknown as { routine: Routine };
  return routine;
}

const soon = (): Schedule => ({ type: "once", at: Date.now() + 2500 });

test("a routine runs at its time, and the page follows it to its end", async () => {
  await callApi(page, "PATCH", `/api/bots/${bot.id}`, { approvalMode: "full" });
  const routine = await createRoutine("Log", "run `date >> log.txt; cat log.txt`", soon());
  await expect.poll(() => statusesOf(routine), { timeout: 40_000 }).toEqual(["running", "completed"]);
});
