import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { openBotSettings } from "./bot-settings";
import { runTurn, setUpTrustedBot } from "./bot-turns";
import { writeComputerFile } from "./computer-panel";
import { callApi, expectReply, sendMessage } from "./conversation";

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await page.setViewportSize({ width: 1440, height: 900 });
});
afterAll(() => app?.stop());

const button = (scope: Page | Locator, name: string) => scope.getByRole("button", { name, exact: true });

async function openBot(name: string): Promise<Bot> {
  const bot = await setUpTrustedBot(app, page, name);
  await app.setFaults({ pace: 0 });
  return bot;
}

test("a secret reaches the commands of its bot only, and a personal value wins until it is removed", async () => {
  const sharedValue = `it's "shared" $(id)\nsecond line`;
  const bot = await openBot("Keeper");
  const secrets = await openBotSettings(page, "Secrets");
  await secrets.getByText("No secrets yet (2 platform-managed).").waitFor();
  await callApi(page, "POST", `/api/bots/${bot.id}/secrets`, { name: "MY_KEY", value: sharedValue });

  await button(secrets, "Add secret").click();
  await page.keyboard.type("2 key");
  await secrets.getByLabel("Secret value").fill("personal-value");
  await secrets.getByLabel("Only for me").check();
  await button(secrets, "Save").click();
  await secrets.getByText("Name it like an env var").waitFor();
  await expectAccessible(page);
  await secrets.getByLabel("Secret name").fill("prompt command");
  await page.keyboard.press("Enter");
  await secrets.getByText("PROMPT_COMMAND controls how programs run").waitFor();
  await secrets.getByLabel("Secret name").fill("my key");
  await page.keyboard.press("Enter");
  await secrets.getByText("Only you").waitFor();

  // Print only the lengths, so that the values do not appear in the transcript.
  const printLength = (label: string) => `run \`echo ${label}=$(printf %s "$MY_KEY" | wc -c).\``;
  await expectReply(page, printLength("mine"), "mine=14.");
  await button(secrets, "Remove MY_KEY").click();
  await button(page.getByRole("alertdialog"), "Remove secret").click();
  await secrets.getByText("Only you").waitFor({ state: "detached" });
  await expectReply(page, printLength("shared"), `shared=${sharedValue.length}.`);
  // Adding a shared value needs no consent if only a personal one has this name, because nobody loses a value.
  for (const personal of [true, false]) {
    const saved = await callApi(page, "POST", `/api/bots/${bot.id}/secrets`, { name: "OWN", value: "1", personal });
    expect(saved.status).toBe(201);
  }
  await openBot("Stranger");
  await expectReply(page, printLength("other"), "other=0.");

  await app.restart((folder) => {
    for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true }).filter((one) => one.isFile())) {
      expect(readFileSync(join(entry.parentPath, entry.name), "latin1")).not.toMatch(/personal-value|second line/);
    }
  });
  await page.reload();
  await page.locator(`[data-sidebar-bot-row="${bot.id}"]`).click();
  await expectReply(page, printLength("restarted"), `restarted=${sharedValue.length}.`);
});

test("memory, installed skills and the bot's own setup hold in its next thread", async () => {
  const bot = await openBot("Learner");
  const api = (method: string, route: string, body?: object) =>
    callApi(page, method, `/api/bots/${bot.id}/${route}`, body);
  await expectReply(page, 'save this as a skill "tea": Steep it well', "as version 1");
  await expectReply(page, 'save this as a skill "tea": Boil it', "as version 2");
  await callApi(page, "POST", "/api/skill-library/tea/restore", { version: 1 });
  expect(await api("POST", "skill-library/tea/install", {})).toMatchObject({ version: 3 });
  await api("DELETE", "skills/orvane-proofread");

  await sendMessage(page, "/setup "); // The space closes the command menu, which would handle Enter.
  await page.getByRole("log").getByText("What am I for?").first().waitFor();
  await sendMessage(page, "Tea; and cake");
  await page.getByRole("log").getByText("What should I call you?").first().waitFor();
  await expectReply(page, "Ada", "Changed its own setup");
  await expect
    .poll(async () => (await callApi(page, "GET", `/api/bots/${bot.id}`)).bot)
    .toMatchObject({ description: "Tea; and cake", soul: expect.stringContaining("Call me Ada") });

  const saved = await api("PUT", "memory/file", { path: "MEMORY.md", text: "Call me Captain\n" });
  expect(saved).toMatchObject({ overview: { index: { bytes: 16 }, topics: [] } });
  expect(await api("PUT", "memory/file", { text: "", expectedHash: "old" })).toMatchObject({
    status: 409,
    current: "Call me Captain\n",
  });

  await button(page, "Open Learner's profile").first().click();
  await button(page.getByRole("dialog", { name: "Learner's profile" }), "New thread").click();
  await page.getByRole("heading", { name: "A fresh thread" }).waitFor();
  await expectReply(page, 'use the skill "tea"', "Steep it well");
  await expectReply(page, 'use the skill "orvane-proofread"', "Captain, that did not work");
});

test("Changes pages through the bot's commits with their diffs, and History tells its turns", async () => {
  const bot = await openBot("Writer");
  // The user's changes between two turns are committed separately.
  for (let version = 1; version <= 42; version += 2) {
    await writeComputerFile(page, bot, "notes.txt", `Notes\nVersion ${version}\n`);
    await runTurn(page, bot, `write \`notes.txt\`: Notes\nVersion ${version + 1}`);
  }
  // The files of the last turn are committed after the turn has ended.
  const newestCommit = () => callApi(page, "GET", `/api/bots/${bot.id}/commits?limit=1&skip=41`);
  await expect.poll(newestCommit).toMatchObject({ commits: [{}] });
  const changes = await openBotSettings(page, "Changes");
  const commits = changes.getByRole("listitem");
  await expect.poll(() => commits.count()).toBe(40);
  await app.setFaults({ refuse: { [`/v1/projects/${bot.id}/commits`]: 500 } });
  await commits.first().getByRole("button").click();
  await changes.getByText("Could not load this change").waitFor();
  await app.setFaults({ pace: 0 });
  await commits.first().getByRole("button").click({ clickCount: 2 });
  await changes.getByText("-Version 41").waitFor();
  await changes.getByText("+Version 42").waitFor();
  await expectAccessible(page);

  await runTurn(page, bot, "write `newer.txt`: Shifts the pages");
  await button(changes, "Show older").click();
  await expect.poll(() => commits.count()).toBe(42);
  expect(await button(changes, "Show older").count()).toBe(0);

  await callApi(page, "PATCH", `/api/bots/${bot.id}`, { soul: "Be brief." });
  const history = await openBotSettings(page, "History");
  await history.getByText("This thread has cost").waitFor();
  await history.getByText("you via settings · changed instructions").waitFor();
  await history.getByText("Writer via chat · called write: /workspace/newer.txt").waitFor();
  await expectAccessible(page);
  await button(page, "Open Writer's profile").first().click();
  await button(page.getByRole("dialog", { name: "Writer's profile" }), "New thread").click();
  await history.getByText("Nothing recorded for this thread yet.").waitFor();
  await sendMessage(page, "write `latest.txt`: Adds to the history");
  await history.getByText("Writer via chat · called write: /workspace/latest.txt").waitFor();
});

test("channels are connected on the stand-in page or with a key, and keep their settings whole", async () => {
  const { id } = await openBot("Caller");
  const section = await openBotSettings(page, "Channels");
  await section.getByText("Not connected").nth(2).waitFor();
  const web = await app.context.newPage();
  await web.goto(`${app.platform}/projects/${id}/settings/channels`);
  await web.getByLabel("Email").fill(app.email);
  await button(web, "Sign in").click();
  await web.getByLabel("Code from the email").waitFor();
  await web.getByLabel("Code from the email").fill((await app.readMails())[0]?.code ?? "");
  await button(web, "Sign in").click();
  await web.getByText("no message travels through it").waitFor();
  await button(web, "Connect Slack").click();
  await button(web, "Disconnect Slack").waitFor();
  await web.close();
  await page.evaluate(() => window.dispatchEvent(new Event("focus"))); // a headless browser does not fire it
  await section.getByText("Connected", { exact: true }).waitFor();

  const channels = `/api/bots/${id}/channels`;
  const connectVoice = (apiKey: string) => callApi(page, "POST", `${channels}/sonvik/connect`, { apiKey });
  expect((await connectVoice("k".repeat(15))).status).toBe(400);
  expect(JSON.stringify(await connectVoice("k".repeat(16)))).not.toContain("kkk");
  const settings = { voice: "cedar", unknown: { kept: true } };
  await callApi(page, "PUT", `${channels}/sonvik/settings`, settings);
  expect(await callApi(page, "GET", `${channels}/sonvik`)).toMatchObject({ install: { settings } });
  expect(await callApi(page, "GET", channels)).toMatchObject({
    channels: [{ installed: true }, { installed: false }, { installed: true }],
  });
});
