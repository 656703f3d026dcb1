import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { openBotSettings } from "./bot-settings";
import { callApi, sendMessage, waitUntilIdle } from "./conversation";

let app: RunningApp;
let page: Page;
/** The console messages of the page. */
const logs: string[] = [];
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  page.on("console", (line) => logs.push(line.text()));
  await app.setFaults({ pace: 0 });
});
afterAll(() => app?.stop());

const panel = () => page.getByRole("dialog", { name: "Plugins" });
const button = (name: string, place: Page | Locator = page) => place.getByRole("button", { name, exact: true });
const serviceRow = (name: string) =>
  panel()
    .getByRole("listitem")
    .filter({ has: page.getByRole("heading", { name, exact: true }) });

async function openConnectedApps(): Promise<void> {
  await button("Tools").click();
  await page.getByRole("menuitem", { name: "Connected apps" }).click();
  await serviceRow("Notion").waitFor();
}

/** Connects a Notion account. Resolves when the panel shows it without being reloaded. */
async function connectNotion(action: "Connect" | "Add account", label: string, shown: string): Promise<void> {
  await button(action, serviceRow("Notion")).click();
  await page.keyboard.type(label);
  await expectAccessible(page);
  const [connectionPage] = await Promise.all([app.context.waitForEvent("page"), page.keyboard.press("Enter")]);
  await connectionPage.getByRole("heading", { name: "Connect Notion to Juno" }).waitFor();
  await connectionPage.getByText("This page is a stand-in").waitFor();
  await button("Continue", serviceRow("Notion")).waitFor();
  await button("Connect", connectionPage).click();
  await connectionPage.getByRole("heading", { name: "Notion is connected" }).waitFor();
  await connectionPage.close();
  await serviceRow("Notion").getByTestId("connector-accounts-toggle").getByText(shown).waitFor();
}

/** Makes the bot use an app, allows the action if it asks, and waits for the answer. */
async function expectAnswer(sentence: string, answer: string, request?: string): Promise<void> {
  await sendMessage(page, sentence);
  if (request) {
    const approval = page.getByRole("region", { name: "Pending approval" });
    await approval.getByText(request).waitFor();
    await button("Allow once", approval).click();
  }
  const log = page.getByRole("log");
  await expect.poll(async () => (await log.innerText()).split(sentence).at(-1)).toContain(answer);
  await waitUntilIdle(page);
}

async function disconnect(account: string): Promise<void> {
  await button(`Disconnect ${account} from Notion`).click();
  const question = page.getByRole("alertdialog");
  await question.getByText("Only this Notion account will be revoked.").waitFor();
  await button("Disconnect", question).click();
}

test("two accounts of an app belong to one bot, which keeps their notes apart until one is disconnected", async () => {
  await openConnectedApps();
  await connectNotion("Connect", "work", "work · Juno");
  await connectNotion("Add account", "private", "2 accounts");
  await panel().getByLabel("Bot project these apps connect to").selectOption("Milo");
  await button("Connect", serviceRow("Notion")).waitFor();
  await button("Close plugins").click();

  await expectAnswer('use "Notion" as "work": add "Buy tea"', "these notes:", "Add note in Notion?");
  await expectAnswer('use "Notion" as "private": list', "holds no notes yet", "List notes in Notion?");
  await expectAnswer('use "Notion" as "work": list', "Buy tea", "List notes in Notion?");
  await expectAnswer('use "Slack": list', "Slack is not connected to this bot");

  const { id } = (await callApi(page, "GET", "/api/bots")).bots.find(({ name }) => name === "Juno") ?? { id: "" };
  await openConnectedApps();
  await serviceRow("Notion").getByTestId("connector-accounts-toggle").click();
  await app.setFaults({ pace: 0, refuse: { [`/v1/projects/${id}/connections/`]: 503 } });
  await disconnect("work · Juno");
  await panel().getByRole("alert").waitFor();
  await app.setFaults({ pace: 0 });
  await serviceRow("Notion").getByText("2 accounts").waitFor();
  await disconnect("work · Juno");
  await serviceRow("Notion").getByTestId("connector-accounts-toggle").getByText("private · Juno").waitFor();
  await page.keyboard.press("Escape");

  await expectAnswer('use "Notion" as "work": list', 'no Notion account "work"');
  await expectAnswer('use "Notion": list', "holds no notes yet", "List notes in Notion?");
  await page.evaluate((id) => window.orvaneSdk?.project(id).setAgentScope("general", { connectors: ["slack"] }), id);
  await expectAnswer('use "Notion": list', "access does not include Notion");

  const bots = page.getByRole("region", { name: "Bots" });
  await bots.getByRole("button", { name: /^Milo/ }).first().click();
  await (await openBotSettings(page, "Access")).getByText("No apps connected yet.").waitFor();
  await bots.getByRole("button", { name: /^Juno/ }).first().click();
  const access = await openBotSettings(page, "Access");
  await access.getByRole("listitem").getByText("notion", { exact: true }).waitFor();
  await button("Connect an app…", access).click();
  await serviceRow("Notion").waitFor();
  await page.keyboard.press("Escape");
});

test("a bot's request needs no approval and leads to the connection page, which asks for a label", async () => {
  await sendMessage(page, 'ask to connect "Slack"');
  const [connectionPage] = await Promise.all([app.context.waitForEvent("page"), button("Connect Slack").click()]);
  await connectionPage.getByLabel("Account label").fill("team");
  await button("Connect", connectionPage).click();
  await connectionPage.getByRole("heading", { name: "Slack is connected" }).waitFor();
  await connectionPage.goBack();
  await connectionPage.reload();
  await connectionPage.getByRole("heading", { name: "This page no longer works" }).waitFor();
  await connectionPage.close();
});

test("the image service takes a right key, which never comes back, and asks for a new one when it is revoked", async () => {
  await openConnectedApps();
  const service = panel().locator("section", { has: page.getByRole("heading", { name: "Quarnel" }) });
  await button("Connect", service).click();
  await service.getByLabel("Quarnel API key").fill("qn_live_wrong");
  await page.keyboard.press("Enter");
  await service.getByRole("alert").getByText("Quarnel refused this key").waitFor();
  await expectAccessible(page);

  const [site] = await Promise.all([app.context.waitForEvent("page"), button("Open Quarnel", service).click()]);
  await site.getByLabel("Email").fill(app.email);
  await button("Sign in", site).click();
  await site.getByLabel("Code from the email").waitFor();
  await site.getByLabel("Code from the email").fill((await app.readMails())[0]?.code ?? "");
  await button("Sign in", site).click();
  await button("Create an API key", site).click();
  const key = await site.getByText(/^qn_live_/).innerText();

  const answers: Promise<string>[] = [];
  page.on("response", (response) => {
    if (response.url().includes("quarnel")) answers.push(response.text().catch(() => ""));
  });
  await service.getByLabel("Quarnel API key").fill(key);
  await page.keyboard.press("Enter");
  await service.getByText(`${app.email} · Studio plan · 12,500 credits`).waitFor();
  await service.getByText("Images: 20 of 20 free today").waitFor();
  expect(answers).not.toHaveLength(0);
  expect([...(await Promise.all(answers)), ...logs, await page.content()].join("\n")).not.toContain(key);
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage }))).not.toContain(key);

  await site.getByRole("button", { name: /^Revoke the key/ }).click();
  await site.getByText("…").waitFor({ state: "detached" });
  await site.close();
  await page.keyboard.press("Escape");
  await openConnectedApps();
  await button("Manage", service).click();
  await service.getByText("Quarnel refused the saved key.").waitFor();
  expect(await button("Disconnect", service).count()).toBe(0);
});
