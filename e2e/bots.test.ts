import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { accountButton, type RunningApp, signInWithCode, signOut, signUpOnWebSite, startApp } from "./app";
import { callApi, messageText, putToSleep, setUpBot } from "./conversation";
import { databaseOfUser } from "./page-store";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterEach(() => app.setFaults({}));
afterAll(() => app?.stop());

async function botNamed(name: string): Promise<Bot> {
  const bot = (await callApi(page, "GET", "/api/bots")).bots.find((candidate) => candidate.name === name);
  if (!bot) throw new Error(`There is no bot ${name}`);
  return bot;
}

async function reload(): Promise<void> {
  await page.reload();
  await accountButton(page, app.email).waitFor();
}

/** Reloads the app without its cached snapshot of the bots. */
async function reloadWithoutCache(): Promise<void> {
  await page.goto(`${app.address}/orvane-icon.png`);
  const registry = await databaseOfUser(page, "orvanebot.registry");
  await page.evaluate(
    (name) => new Promise((done) => indexedDB.deleteDatabase(name).addEventListener("success", done)),
    registry ?? "",
  );
  await page.goto(app.address);
}

/** Waits until the page's cached snapshot contains `text`. */
async function waitUntilCached(tab: Page, text: string): Promise<void> {
  const readCache = async () => {
    const registry = await databaseOfUser(tab, "orvanebot.registry");
    if (!registry) return "";
    return tab.evaluate(async (name) => {
      const resultOf = <Value>(request: IDBRequest<Value>) =>
        new Promise<Value>((done) => request.addEventListener("success", () => done(request.result)));
      const database = await resultOf(indexedDB.open(name));
      const snapshots = await resultOf(database.transaction("snapshot").objectStore("snapshot").getAll());
      database.close();
      return JSON.stringify(snapshots);
    }, registry);
  };
  await expect.poll(readCache).toContain(text);
}

const textsOf = ({ messages }: Bot) => messages.flatMap((row) => (row.kind === "text" ? row.text : []));

test("bots, threads and messages show from the cache after a reload, before the platform responds", async () => {
  const before = await setUpBot(app, page, "Tea");
  await waitUntilCached(page, '"I am Tea"');
  await waitUntilCached(page, '"name":"Say: I am Tea"'); // The title may arrive after the reply.
  await app.setFaults({ delay: { "/v1/projects": 120_000 } });
  await reload();
  await messageText(page, "I am Tea").waitFor();
  const after = await botNamed("Tea");
  expect(textsOf(after)).toEqual(textsOf(before));
  expect(after.tasks).toMatchObject([{ threadId: before.threadId, title: expect.stringContaining("I am Tea") }]);
  await app.setFaults({});
  await reload(); // Discards the requests that are still delayed.
});

test("an old thread opens while its computer sleeps, and an unreadable one shows a warning until it loads", async () => {
  const bot = await setUpBot(app, page, "Sleeper");
  await putToSleep(page, bot);
  const asleep = { wake: 600_000 };
  await app.setFaults({ ...asleep, refuse: { [`/v1/projects/${bot.id}/sessions/${bot.threadId}/transcript`]: 500 } });
  await reloadWithoutCache();
  const warning = page.getByRole("log").getByText("could not be read just now");
  await warning.waitFor();

  await app.setFaults(asleep);
  await page.locator(`[data-sidebar-thread-row="${bot.threadId}"]`).click();
  await messageText(page, "I am Sleeper").waitFor();
  await warning.waitFor({ state: "detached" });
  const opened = await botNamed("Sleeper");
  expect(textsOf(opened)).toEqual(textsOf(bot));
  expect(opened.tasks[0]?.computerStatus).not.toBe("running");
});

test("after a thread is deleted, the remaining one shows its messages even if this page never opened it", async () => {
  const { id } = await setUpBot(app, page, "Tidy");
  const { threadId } = (await callApi(page, "POST", `/api/bots/${id}/tasks`)).bot;
  await page.getByRole("button", { name: "Expand Tidy threads" }).click();
  await page.locator(`[data-sidebar-thread-row="${threadId}"]`).click();
  await messageText(page, "I am Tidy").waitFor({ state: "detached" });
  await reloadWithoutCache();
  await page.getByRole("textbox", { name: "Message Tidy" }).waitFor();
  await callApi(page, "DELETE", `/api/bots/${id}/tasks/${threadId}`);
  await messageText(page, "I am Tidy").waitFor();
});

test("a reload restores a newly created thread and its draft", async () => {
  await setUpBot(app, page, "Quick");
  await waitUntilCached(page, '"I am Quick"');
  await page.getByRole("button", { name: "Expand Quick threads" }).click();
  await page.getByRole("button", { name: "New thread" }).first().click();
  await messageText(page, "I am Quick").waitFor({ state: "detached" });
  await page.getByRole("textbox", { name: "Message Quick" }).fill("Half a thought");
  await expect.poll(async () => (await botNamed("Quick")).tasks.length).toBe(2);
  await waitUntilCached(page, `"activeThreadId":"${(await botNamed("Quick")).threadId}"`);
  await reload();
  await expect.poll(() => page.getByRole("textbox", { name: "Message Quick" }).inputValue()).toBe("Half a thought");
});

test("a change that the platform rejects returns its reason and loses nothing; accepted changes persist", async () => {
  const { bot } = await callApi(page, "POST", "/api/bots", { name: "Ada", title: "Writer" });
  const path = `/api/bots/${bot.id}`;
  await callApi(page, "PATCH", path, { soul: "Write short." });
  const { threadId } = (await callApi(page, "POST", `${path}/tasks`)).bot;
  const thread = `${path}/tasks/${threadId}`;

  const platformPath = `/v1/projects/${bot.id}`;
  await app.setFaults({ refuse: { [`${platformPath}/agents`]: 503, [`${platformPath}/sessions`]: 409 } });
  const rejected = await callApi(page, "PATCH", path, { description: "Writes", pinned: true });
  expect(rejected).toMatchObject({ status: 502, error: expect.stringContaining("Refused on purpose") });
  expect(await callApi(page, "PATCH", thread, { title: "Tea" })).toMatchObject({ status: 502 });
  expect(await callApi(page, "DELETE", thread)).toMatchObject({ status: 409, error: "Refused on purpose" });
  expect(await botNamed("Ada")).toMatchObject({ description: bot.description, pinned: true, threadId });

  await app.setFaults({});
  const { project } = await callApi(page, "POST", `${path}/projects`, { name: " Trips " });
  await callApi(page, "PATCH", path, { description: "Writes", name: "Ada L." });
  await callApi(page, "PATCH", thread, { title: "Tea", projectId: project?.id, archivedAt: 7, approvalMode: "auto" });
  await reload();
  await callApi(page, "POST", "/api/bots/refresh");
  expect(await callApi(page, "GET", path)).toMatchObject({
    bot: { name: "Ada L.", soul: "Write short.", description: "Writes", title: "Writer" },
  });
  expect(await botNamed("Ada L.")).toMatchObject({
    projects: [{ name: "Trips" }],
    tasks: [{ title: "Tea", projectId: project?.id, archivedAt: 7, approvalMode: "auto" }],
  });

  await callApi(page, "DELETE", thread);
  await callApi(page, "POST", "/api/bots/refresh");
  expect((await botNamed("Ada L.")).tasks).toEqual([]);
  await callApi(page, "DELETE", path);
  await expect(botNamed("Ada L.")).rejects.toThrow("There is no bot Ada L.");
});

test("a second user on the same device gets separate bots", async () => {
  const device = await app.browser.newContext();
  const page = await app.signIn(device);
  await waitUntilCached(page, "Juno");
  const { bots } = await callApi(page, "GET", "/api/bots");
  await signOut(page, app.email);
  const site = await device.newPage();
  await signUpOnWebSite(site, "ben@example.com", app);

  await signInWithCode(page, "ben@example.com", app.outbox);
  const others = (await callApi(page, "GET", "/api/bots")).bots.map(({ id }) => id);
  expect(others.length).toBeGreaterThan(0);
  expect(bots.filter(({ id }) => others.includes(id))).toEqual([]);
  await device.close();
});
