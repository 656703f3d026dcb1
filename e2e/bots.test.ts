import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot, ThreadFolder } from "../src/lib/records/bot";
import { account, type RunningApp, signOut, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

interface Answer {
  readonly status: number;
  readonly bot: Bot;
  readonly bots: readonly Bot[];
  readonly project?: ThreadFolder;
  readonly error?: string;
}

/** Asks the app's own API, as its screens do. */
function ask(page: Page, method: string, path: string, body?: object): Promise<Answer> {
  return page.evaluate(
    async ({ method, path, body }) => {
      const response = await fetch(path, { method, ...(body && { body: JSON.stringify(body) }) });
      return { ...(await response.json()), status: response.status };
    },
    { method, path, body },
  );
}

async function botNamed(page: Page, name: string): Promise<Bot> {
  const bot = (await ask(page, "GET", "/api/bots")).bots.find((candidate) => candidate.name === name);
  if (!bot) throw new Error(`There is no bot ${name}`);
  return bot;
}

/** Says something to the bot and waits until it has answered. */
function say(page: Page, { id, threadId }: Bot, text: string): Promise<void> {
  return page.evaluate(
    async ({ id, threadId, text }) => {
      const session = window.orvaneSdk?.session(id, threadId);
      await session?.ensureReady();
      await new Promise<void>((resolve) => {
        session?.stream({ onEvent: ({ type }) => type === "session.idle" && resolve() });
        session?.send(text);
      });
    },
    { id, threadId, text },
  );
}

async function reload(page: Page): Promise<void> {
  await page.reload();
  await account(page, app.email).waitFor();
}

const textsOf = ({ messages }: Bot) => messages.flatMap((row) => (row.kind === "text" ? row.text : []));

test("bots, threads and messages are there at once after a reload, also while the platform is slow", async () => {
  const page = await app.signIn();
  const [{ id = "", name = "" } = {}] = (await ask(page, "GET", "/api/bots")).bots;
  const { bot } = await ask(page, "POST", `/api/bots/${id}/tasks`);
  await say(page, bot, "say: Tea at four");
  const before = await botNamed(page, name);
  expect(textsOf(before)).toContain("Tea at four");
  expect(before.tasks[0]).toMatchObject({ threadId: bot.threadId, title: expect.stringContaining("Tea at four") });

  await page.waitForTimeout(2000); // the page keeps the bots once nothing has changed for a while
  await app.faults({ delay: { "/v1/projects": 30_000 } });
  await reload(page);
  const startedAt = Date.now();
  const after = await botNamed(page, name);
  expect(Date.now() - startedAt).toBeLessThan(1000);
  expect(after.messages).toEqual(before.messages);
  await page.getByRole("log").getByText("Tea at four", { exact: true }).waitFor();
  await app.faults({});
  await page.close();
});

test("an old thread opens while its computer sleeps, with the rows it had", async () => {
  const page = await app.open();
  const { bot } = await ask(page, "POST", "/api/bots", { name: "Sleeper" });
  const { bot: first } = await ask(page, "POST", `/api/bots/${bot.id}/tasks`);
  await say(page, first, "list `.`");
  const { messages } = await botNamed(page, "Sleeper");
  await ask(page, "POST", `/api/bots/${bot.id}/tasks`);
  expect((await botNamed(page, "Sleeper")).messages).toEqual([]);

  await page.evaluate(
    ([id, thread]) => window.orvaneSdk?.session(id ?? "", thread ?? "").stop(),
    [bot.id, first.threadId],
  );
  await page.evaluate(() => indexedDB.deleteDatabase("orvanebot.registry"));
  await reload(page);
  const opened = await ask(page, "POST", `/api/bots/${bot.id}/tasks/${first.threadId}`);
  expect(opened.bot.messages).toEqual(messages);
  expect(opened.bot.tasks.find(({ threadId }) => threadId === first.threadId)?.computerStatus).not.toBe("running");
  await page.close();
});

test("what the platform refuses is answered with its reason, and nothing is lost or comes back", async () => {
  const page = await app.open();
  const { bot } = await ask(page, "POST", "/api/bots", { name: "Ada", title: "Writer" });
  const path = `/api/bots/${bot.id}`;
  await ask(page, "PATCH", path, { soul: "Write short." });
  const { threadId } = (await ask(page, "POST", `${path}/tasks`)).bot;
  const thread = `${path}/tasks/${threadId}`;

  const platformPath = `/v1/projects/${bot.id}`;
  await app.faults({ refuse: { [`${platformPath}/agents`]: 503, [`${platformPath}/sessions`]: 409 } });
  const refused = await ask(page, "PATCH", path, { description: "Writes", pinned: true });
  expect(refused).toMatchObject({ status: 502, error: expect.stringContaining("Refused on purpose") });
  expect(await ask(page, "PATCH", thread, { title: "Tea" })).toMatchObject({ status: 502 });
  expect(await ask(page, "DELETE", thread)).toMatchObject({ status: 409, error: "Refused on purpose" });
  expect(await botNamed(page, "Ada")).toMatchObject({ description: bot.description, pinned: true, threadId });

  await app.faults({});
  const { project } = await ask(page, "POST", `${path}/projects`, { name: " Trips " });
  await ask(page, "PATCH", path, { description: "Writes", name: "Ada L." });
  await ask(page, "PATCH", thread, { title: "Tea", projectId: project?.id, archivedAt: 7, approvalMode: "auto" });
  await reload(page);
  expect(await ask(page, "GET", path)).toMatchObject({
    bot: { name: "Ada L.", soul: "Write short.", description: "Writes", title: "Writer" },
  });
  expect(await botNamed(page, "Ada L.")).toMatchObject({
    projects: [{ name: "Trips" }],
    tasks: [{ title: "Tea", projectId: project?.id, archivedAt: 7, approvalMode: "auto" }],
  });

  await ask(page, "DELETE", thread);
  await ask(page, "POST", "/api/bots/refresh");
  expect((await botNamed(page, "Ada L.")).tasks).toEqual([]);
  await ask(page, "DELETE", path);
  await expect(botNamed(page, "Ada L.")).rejects.toThrow("There is no bot Ada L.");
  await page.close();
});

test("another person on the same device gets bots of their own", async () => {
  const page = await app.open();
  const { bots } = await ask(page, "GET", "/api/bots");
  await signOut(page, app.email);
  const site = await app.open();
  await site.goto(`${app.platform}/auth?mode=signup`);
  await site.getByLabel("Email").fill("ben@example.com");
  await site.getByLabel("Password").fill("a good long password");
  await site.getByRole("button", { name: "Create account" }).click();
  await site.getByText("Your account is ready").waitFor();

  await page.getByLabel("Email").fill("ben@example.com");
  await page.getByRole("button", { name: "Send code" }).click();
  await page.getByLabel("Code from the email").waitFor();
  await page.getByLabel("Code from the email").fill((await app.mails())[0]?.code ?? "");
  await page.getByRole("button", { name: "Sign in", exact: true }).click();
  await account(page, "ben@example.com").waitFor();
  const others = (await ask(page, "GET", "/api/bots")).bots.map(({ id }) => id);
  expect(others.length).toBeGreaterThan(0);
  expect(bots.filter(({ id }) => others.includes(id))).toEqual([]);
});
