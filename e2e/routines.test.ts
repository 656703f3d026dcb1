import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import type { Routine, RoutineRun, Schedule } from "../src/lib/records/routine";
import type { Webhook } from "../src/lib/records/webhook";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { writeComputerFile } from "./computer-panel";
import { callApi, messageText, setUpBot } from "./conversation";

let app: RunningApp;
let page: Page;
let bot: Bot;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  bot = await setUpBot(app, page, "Tick");
  await callApi(page, "PATCH", `/api/bots/${bot.id}`, { approvalMode: "full" });
  await recordRuns(page);
});
afterAll(() => app?.stop());

declare global {
  interface Window {
    /** The runs that the page received as events, without requesting them. */
    reportedRuns?: RoutineRun[];
  }
}

function recordRuns(target: Page): Promise<void> {
  return target.evaluate(() => {
    const runs: RoutineRun[] = [];
    window.reportedRuns = runs;
    new EventSource("/api/events").onmessage = ({ data }) => {
      const frame = JSON.parse(data);
      if (frame.kind === "routine.run") runs.push(frame.run);
    };
  });
}

const reportedRuns = ({ id }: Routine): Promise<readonly RoutineRun[]> =>
  page.evaluate((id) => window.reportedRuns?.filter(({ routineId }) => routineId === id) ?? [], id);

/** Waits until the page has received these statuses of the routine's run, in this order. The output arrives later. */
async function expectStatuses(routine: Routine, statuses: readonly string[]): Promise<RoutineRun> {
  const readStatuses = async () => {
    const reported = (await reportedRuns(routine)).map(({ id, status }) => `${id} ${status}`);
    return [...new Set(reported)].map((report) => report.split(" ").at(-1));
  };
  await expect.poll(readStatuses).toEqual(statuses);
  return (await reportedRuns(routine)).at(-1) as RoutineRun;
}

async function createRoutine(name: string, prompt: string, schedule: Schedule): Promise<Routine> {
  const input = { botId: bot.id, name, prompt, schedule, resultsThreadId: null };
  return (await call("POST", "routines", input)).routine;
}

interface Answers {
  readonly routine: Routine;
  readonly run: RoutineRun;
  readonly runs: readonly RoutineRun[];
  readonly webhook: Webhook;
  readonly url: string;
}

async function call(method: string, path: string, body?: object): Promise<Answers> {
  return (await callApi(page, method, `/api/${path}`, body)) as unknown as Answers;
}

/**
 * Returns a time that is late enough for the platform to receive the routine first, because it rejects times in the
 * past.
 */
const inAFewSeconds = (): Schedule => ({ type: "once", at: Date.now() + 6000 });
const nextYear = (): Schedule => ({ type: "once", at: Date.now() + 365 * 86_400_000 });

const requestIn = (window: Page) => window.getByRole("region", { name: "Pending approval" });

async function openThread(threadId = "", window = page): Promise<void> {
  await window.locator(`[data-sidebar-thread-row="${threadId}"]`).click();
}

/** Opens the page with the run logs through the sidebar. */
async function openRunLogs(): Promise<void> {
  await page.getByRole("button", { name: "Tools" }).hover();
  await page.getByRole("menuitem", { name: "Automations" }).click();
  await page.getByRole("tab", { name: /^Run logs/ }).click();
}

const loggedRun = (name: string, status: string) =>
  page.getByRole("button", { name: `Open ${name} run: ${status}`, exact: true });

test("a routine wakes its computer at its time and runs once, and its log follows by itself", async () => {
  const command = "until [ -e shown ]; do sleep 0.1; done; date >> log.txt; wc -l < log.txt";
  const routine = await createRoutine("Log", `run \`${command}\``, inAFewSeconds());
  await openRunLogs();
  await loggedRun("Log", "Running").waitFor();
  const { threadId = "" } = await expectStatuses(routine, ["running"]);
  await writeComputerFile(page, { id: bot.id, threadId }, "shown");
  await loggedRun("Log", "Completed").waitFor();
  await page.getByRole("listitem").getByText("printed").waitFor();
  await expectAccessible(page);
  await loggedRun("Log", "Completed").click();
  await page.getByRole("dialog").getByRole("button", { name: "Open thread" }).click();
  await page.getByRole("log").getByText("printed").waitFor();
  await page.getByText("Run details · Log").waitFor();
  await expectStatuses(routine, ["running", "completed"]);
});

function transcriptOf(threadId = ""): Promise<string> {
  return page.evaluate(
    async ({ id, threadId }) => JSON.stringify(await window.orvaneSdk?.session(id, threadId).transcriptSync()),
    { id: bot.id, threadId },
  );
}

test("a failed run tells why and marks the sidebar until it is opened", async () => {
  const mark = page.getByRole("button", { name: "Tools" }).locator("i.bg-danger");
  const routine = await createRoutine("Tea", 'fail with "Out of tea"', nextYear());
  await call("POST", `routines/${routine.id}/run`);
  const run = await expectStatuses(routine, ["running", "failed"]);
  const lastReport = async () => (await reportedRuns(routine)).at(-1);
  await expect.poll(lastReport).toMatchObject({ error: "Out of tea", manual: true });
  await mark.waitFor();

  await openRunLogs();
  await page
    .getByRole("listitem")
    .filter({ has: loggedRun("Tea", "Failed") })
    .getByText("Out of tea")
    .waitFor();
  await loggedRun("Tea", "Failed").click();
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Back", exact: true }).click();
  await mark.waitFor({ state: "detached" });
  await page.reload();
  await call("GET", "routines");
  await page.getByRole("button", { name: "Tools" }).waitFor();
  expect(await mark.count()).toBe(0);
  expect((await call("GET", "routines")).runs.find(({ id }) => id === run.id)?.triggerSource).toBe("manual");
  await recordRuns(page);
});

test("stopping a run ends its command", async () => {
  const routine = await createRoutine("Slow", "run `sleep 300; touch late.txt`", nextYear());
  const { run } = await call("POST", `routines/${routine.id}/run`);
  const isSleeping = async () => (await transcriptOf(run.threadId)).includes('"status":"running"');
  await expect.poll(isSleeping).toBe(true);
  await call("POST", `routine-runs/${run.id}/cancel`, { threadId: run.threadId, run });
  await expect.poll(async () => (await reportedRuns(routine)).at(-1)?.status).toBe("cancelled");
  await expect.poll(() => transcriptOf(run.threadId)).toContain("MessageAbortedError");
});

test("a run that needs an approval waits until a window is open, and one answer is enough", async () => {
  await callApi(page, "PATCH", `/api/bots/${bot.id}`, { approvalMode: "ask" });
  const routine = await createRoutine("Ask", "run `echo Asked`", nextYear());
  const { threadId } = (await call("POST", `routines/${routine.id}/run`)).run;
  await page.goto("about:blank");
  await page.goto(app.address);
  const other = await app.open();
  await recordRuns(page);
  await Promise.all([openThread(threadId), openThread(threadId, other)]);
  await Promise.all([requestIn(page).waitFor(), requestIn(other).waitFor()]);
  await requestIn(other).getByRole("button", { name: "Allow once" }).click();
  await requestIn(page).waitFor({ state: "detached" });
  await expect.poll(async () => (await reportedRuns(routine)).at(-1)?.status).toBe("completed");
  await other.close();
  await callApi(page, "PATCH", `/api/bots/${bot.id}`, { approvalMode: "full" });
});

test("a request to a webhook starts a thread with its task, and a refused one starts nothing", async () => {
  const { webhook, url } = await call("POST", "webhooks", { botId: bot.id, name: "Builds" });
  const postToWebhook = async (address: string, body: string) =>
    (await fetch(address, { method: "POST", body, headers: { "x-example-event": "push" } })).status;
  expect(await postToWebhook(url, "{broken")).toBe(400);
  expect(await postToWebhook(`${url}x`, "{}")).toBe(404);
  await call("PATCH", `webhooks/${webhook.id}`, { enabled: false });
  expect(await postToWebhook(url, "{}")).toBe(403);
  await call("PATCH", `webhooks/${webhook.id}`, { enabled: true });
  expect(await postToWebhook(url, JSON.stringify({ task: "say: Checked", build: 7 }))).toBe(202);

  const runThread = async () => {
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    const { tasks } = (await callApi(page, "GET", `/api/bots/${bot.id}`)).bot;
    return tasks.filter(({ title }) => title === "Builds").map(({ threadId }) => threadId);
  };
  await expect.poll(runThread).toHaveLength(1);
  await page.getByRole("radio", { name: "Automated" }).click();
  await openThread((await runThread())[0]);
  await page.getByRole("log").getByRole("heading", { name: "Webhook task" }).waitFor();
  await messageText(page, "Checked").waitFor();
});

test("a due time runs once, although the platform is killed as it comes", async () => {
  const routine = await createRoutine("Crash", "say: Survived", inAFewSeconds());
  await wait(Math.max(0, (routine.schedule.type === "once" ? routine.schedule.at : 0) - Date.now() + 20));
  await app.killPlatform();
  await app.restart();
  const threads = async () => {
    const { tasks } = (await callApi(page, "GET", `/api/bots/${bot.id}`)).bot;
    return tasks.filter(({ automatedBy }) => automatedBy?.startsWith("crash")).length;
  };
  const status = async () =>
    (await call("GET", "routines")).runs.find(({ routineId }) => routineId === routine.id)?.status;
  await expect.poll(status).toMatch(/completed|failed/);
  await expect.poll(threads).toBe(1);
});
