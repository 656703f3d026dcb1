import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { callApi, expectReply, setUpBot } from "./conversation";

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterAll(() => app?.stop());

const button = (name: string) => page.getByRole("button", { name, exact: true });
const items = () => page.getByRole("list", { name: "Marketplace items" }).getByRole("listitem");

async function openMarketplace(): Promise<void> {
  await button("Tools").click();
  await page.getByRole("menuitem", { name: "Marketplace" }).click();
  await items().first().waitFor();
}

test("a slow registry's items appear by themselves, and can be searched, filtered and paged", async () => {
  const manyItems = Array.from({ length: 70 }, (_, index) => ({
    name: `zebra-${index}`,
    type: "registry:skill",
    files: [{ target: `zebra-${index}.md`, content: "Stripes" }],
  }));
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  const registry = createServer(async (_, response) => {
    await released;
    response.end(JSON.stringify({ items: manyItems }));
  });
  registry.listen(0, "127.0.0.1");
  onTestFinished(() => void registry.close());

  await openMarketplace();
  await expectAccessible(page);
  await button("Switch on Office").click();
  await page.getByText("Invoice page").waitFor();

  await page.getByRole("searchbox", { name: "Search the marketplace" }).fill("invoice");
  await page.getByText("1 item", { exact: true }).waitFor();
  await page.getByLabel("Filter by marketplace").selectOption("Essentials (5)");
  await page.getByText("Nothing matches").waitFor();
  await page.getByRole("searchbox", { name: "Search the marketplace" }).fill("");
  await page.getByText("5 items").waitFor();

  const address = `http://127.0.0.1:${(registry.address() as AddressInfo).port}`;
  await callApi(page, "POST", "/api/marketplace/sources", { address, label: "Zebras" });
  await page.getByLabel("Filter by marketplace").selectOption("All marketplaces");
  await button("Refresh marketplace").click();
  await page.getByText("Still loading registries").waitFor();
  release();
  await page.getByRole("button", { name: /^Show more · 60 of/ }).click();
  await page.getByText("zebra-69").waitFor();
  await button("Refresh marketplace").click();
  await page.getByRole("button", { name: "Refresh marketplace", disabled: false }).waitFor();
  await expect.poll(() => items().count()).toBeGreaterThan(70);
  await button("Back").click();
});

test("a skill that is added to a bot is on the computers of its older threads too", async () => {
  await setUpBot(app, page, "Ada");
  await openMarketplace();
  await button("Details of Weekly review").click();
  const detail = page.getByRole("dialog", { name: "Weekly review", exact: true });
  await detail.getByText(".zendrel/opencode/skills/weekly-review/SKILL.md").waitFor();
  await expectAccessible(page);
  await detail.getByRole("button", { name: "Add to bot" }).click();
  const question = page.getByRole("dialog", { name: "Add Weekly review to a bot" });
  await question.getByText("this item just works").waitFor();
  await expectAccessible(page);
  await question.getByRole("button", { name: "Add to bot" }).click();
  await page.getByRole("log").getByText("I added Weekly review.").waitFor();

  const { id } = (await callApi(page, "GET", "/api/bots")).bots[0] ?? {};
  const readTitles = async () => (await callApi(page, "GET", `/api/bots/${id}`)).bot.tasks.map(({ title }) => title);
  await expect.poll(readTitles).toContain("Add Weekly review");
  const { bot } = await callApi(page, "GET", `/api/bots/${id}`);
  const older = bot.tasks.find(({ title }) => title !== "Add Weekly review");
  await callApi(page, "POST", `/api/bots/${bot.id}/tasks/${older?.threadId}`);
  await expectReply(page, "list your skills", "weekly-review");
});

test("a template makes a bot that sets itself up", async () => {
  await openMarketplace();
  await button("Add to bot: Reading list keeper").click();
  const question = page.getByRole("dialog");
  await question.getByLabel("Bot").selectOption("＋ New bot");
  await question.getByLabel("Name").fill("Libby");
  await question.getByLabel("Name").press("Enter");
  await page.getByRole("textbox", { name: "Message Libby" }).waitFor();
  await page.getByRole("log").getByText("I am set up as your Reading list keeper.").waitFor();
  await expectReply(page, "list `.`", "reading-list.md");
  const { routines } = (await callApi(page, "GET", "/api/routines")) as unknown as { routines: { schedule: object }[] };
  expect(routines).toHaveLength(1);
});
