import { strToU8, zipSync } from "fflate";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { callApi, createBotInDialog, expectReply, messageText, openNewBotDialog, setUpBot } from "./conversation";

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
  return (await callApi(page, "GET", `/api/bots/${bot.id}`)).bot;
}

const AVATAR = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
  "base64",
);
const ALL_BYTES = Uint8Array.from({ length: 256 }, (_, index) => index);

/** Returns an exported archive for the file picker. The files are in the first agent's folder. */
function exportOf(agents: readonly object[], files: Readonly<Record<string, Uint8Array>> = {}) {
  const manifest = JSON.stringify({ format: "orvane-agent-import", version: 1, source: "Grok Bot", agents });
  const entries = Object.entries(files).map(([path, bytes]) => [`agents/ada/${path}`, bytes]);
  const buffer = Buffer.from(zipSync({ "orvane-import.json": strToU8(manifest), ...Object.fromEntries(entries) }));
  return { name: "orvane-export.zip", mimeType: "application/zip", buffer };
}

test("a template makes one bot with that role, also after a failure that the dialog shows", async () => {
  await app.setFaults({ lose: ["/v1/projects/provision"] });
  const dialog = await openNewBotDialog(page);
  await expectAccessible(page);
  await dialog.getByRole("button", { name: "Researcher" }).click();
  await dialog.getByRole("alert").waitFor();
  await app.setFaults({});
  await page.keyboard.press("Escape");

  await createBotInDialog(page, "Researcher");
  await page.getByRole("textbox", { name: "Message Scout" }).waitFor();
  expect(await botNamed("Scout")).toMatchObject({
    title: "Researcher",
    soul: expect.stringContaining("Never present a guess as a finding."),
  });
  await expectReply(page, "say: Here I am", "Here I am");
  await callApi(page, "POST", "/api/bots/refresh");
  const { bots } = await callApi(page, "GET", "/api/bots");
  expect(bots.filter(({ name }) => name === "Scout")).toHaveLength(1);
});

test("a new thread whose response was lost is the one that the next try opens", async () => {
  const { id } = await setUpBot(app, page, "Thrifty");
  await page.getByRole("button", { name: "Expand Thrifty threads" }).click();
  await app.setFaults({ lose: [`/v1/projects/${id}/sessions`] });
  const newThread = page.getByRole("button", { name: "New thread" }).first();
  await newThread.click();
  await page.getByText("Orvane is unreachable").first().waitFor();
  await app.setFaults({});
  await newThread.click();
  await messageText(page, "I am Thrifty").waitFor({ state: "detached" });
  await expectReply(page, "say: Only here", "Only here");
  await callApi(page, "POST", "/api/bots/refresh");
  expect((await botNamed("Thrifty")).tasks).toHaveLength(2);
});

test("agents from another app bring what they had, and a failed step is named", async () => {
  const dialog = await openNewBotDialog(page);
  await dialog.getByRole("button", { name: "Import from Grok Bot" }).click();
  const picker = dialog.locator("input[type=file]");
  await picker.setInputFiles({ name: "a.zip", mimeType: "application/zip", buffer: Buffer.from("no archive") });
  await dialog.getByText("That file is not a zip.").waitFor();

  const ada = {
    ...{ key: "ada", name: "Ada", title: "Bookkeeper", instructions: 'Sign off with "Yours, Ada"' },
    ...{ avatar: "agents/ada/avatar.png", skills: ["agents/ada/skills/tidy-books/SKILL.md"] },
    routines: [{ name: "Sums", instruction: "say: sums", active: false, schedule: { cron: "0 9 * * 1" } }],
    ...{ memories: ["Call me\nRobin"], files: "agents/ada/files/" },
  };
  await picker.setInputFiles(
    exportOf([ada, { key: "bo", name: "Bo", avatar: "bo.png" }], {
      "avatar.png": AVATAR,
      "skills/tidy-books/SKILL.md": strToU8("---\nname: tidy-books\ndescription: Tidies books\n---\nSort them."),
      "files/notes/七月.txt": strToU8("July was fine"),
      "files/all.bin": ALL_BYTES,
      "files/odd\\name.txt": strToU8("x"),
    }),
  );
  await dialog.getByText("instructions · avatar · 1 skill · 1 routine · 1 memory · 3 files").waitFor();
  await dialog.getByText("Bo: the avatar path is outside its folder; skipped.").waitFor();
  expect((await callApi(page, "GET", "/api/bots")).bots.map(({ name }) => name)).not.toContain("Ada");
  await expectAccessible(page);
  await dialog.getByRole("button", { name: "Import 2 agents" }).click();
  await dialog.getByText("Import finished").waitFor({ timeout: 100_000 });
  await dialog
    .getByText('instructions, avatar, routine "Sums", computer, 1 memory, skill tidy-books, 2 files in imported/')
    .waitFor();
  await dialog.getByText("file odd\\name.txt: That file name can't be used").waitFor();
  await dialog.getByRole("button", { name: "Done" }).click();

  const bot = await botNamed("Ada");
  expect(bot).toMatchObject({
    ...{ title: "Bookkeeper", description: "Bookkeeper" },
    ...{ avatarCrop: "circle", avatarUrl: expect.stringMatching(/\.png$/) },
  });
  const bytes = await page.evaluate(async (id) => {
    const response = await fetch(`/api/bots/${id}/workspace/file?path=/workspace/imported/all.bin`);
    return (await response.json()) as { content: string; encoding?: string };
  }, bot.id);
  expect(Buffer.from(bytes.content, "base64")).toEqual(Buffer.from(ALL_BYTES));
  await page.locator(`[data-sidebar-bot-row="${bot.id}"]`).click();
  await page.getByRole("textbox", { name: "Message Ada" }).waitFor();
  await expectReply(page, "read `imported/notes/七月.txt`", "July was fine");
  await expectReply(page, "list your skills", "tidy-books");
  await expectReply(page, "hello", "Yours, Ada");
  await page.getByRole("log").getByText("Robin").first().waitFor();
});

test("an import goes on after its dialog was closed", async () => {
  const names = ["Cleo", "Dora", "Edda"];
  const dialog = await openNewBotDialog(page);
  await dialog.getByRole("button", { name: "Import from Grok Bot" }).click();
  await dialog.locator("input[type=file]").setInputFiles(exportOf(names.map((name) => ({ key: name, name }))));
  await app.setFaults({ delay: { "/v1/projects/provision": 600_000 } });
  await dialog.getByRole("button", { name: "Import 3 agents" }).click();
  await dialog.getByText("Creating Cleo…").waitFor();
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });
  await app.setFaults({});
  for (const name of names) await page.getByRole("complementary").getByText(name, { exact: true }).waitFor();
});
