import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { botSettingsPanel, openBotSettings } from "./bot-settings";
import { writeComputerFile } from "./computer-panel";
import { callApi, expectReply, makeBotSay, putToSleep, sendMessage, setUpBot } from "./conversation";

const MEMORY_FILE = "/workspace/.zendrel/memory/MEMORY.md";

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await page.setViewportSize({ width: 1440, height: 900 });
});
afterEach(async () => {
  await app.setFaults({});
  const close = button(botSettingsPanel(page), "Close settings");
  if (await close.isVisible()) await close.click();
});
afterAll(() => app?.stop());

const button = (scope: Page | Locator, name: string) => scope.getByRole("button", { name, exact: true });
const field = (name: string) => botSettingsPanel(page).getByRole("textbox", { name, exact: true });
const storedBot = async ({ id }: Bot) => (await callApi(page, "GET", `/api/bots/${id}`)).bot;
const hasFocus = (element: Locator) => element.evaluate((node) => node === document.activeElement);

test("the panel is opened, searched and closed by keyboard, beside the thread and on a phone", async () => {
  const bot = await setUpBot(app, page, "Kay");
  const panel = botSettingsPanel(page);
  const opener = page.getByRole("heading", { level: 1 }).getByRole("button").first();
  await opener.press("Enter");
  await expect.poll(() => hasFocus(panel)).toBe(true);
  await page.keyboard.press("Tab");
  await page.keyboard.press("Tab");
  await page.keyboard.type("zzz");
  await panel.getByText("Nothing matches “zzz”").waitFor();
  await page.keyboard.press("Escape");
  await page.keyboard.type("summary");
  await expect.poll(() => panel.locator("[data-bot-settings-section]:visible").allInnerTexts()).toEqual(["Overview"]);
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await panel.getByText("Works in its own Orvane cloud sandbox").waitFor();
  expect(await panel.getByRole("searchbox").inputValue()).toBe("");
  await panel.getByRole("button", { name: /^Prompt preview · / }).press("Enter");
  await expectAccessible(page);
  await button(panel, "Read all").press("Enter"); // The button disappears with its section.
  await button(panel, "Edit").waitFor();
  await page.keyboard.press("Escape");
  await expect.poll(() => hasFocus(opener)).toBe(true);

  await page.locator(`[data-sidebar-bot-row="${bot.id}"]`).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Edit Profile" }).click();
  await field("Name").waitFor();
  await expect.poll(() => hasFocus(panel)).toBe(true);
  await page.keyboard.press("Escape");
  await page
    .getByRole("main")
    .getByTitle(/ in · /)
    .getByRole("button")
    .click();
  await panel.getByText("Cost paid from your Orvane balance.").waitFor();

  await openBotSettings(page, "Access");
  await page.setViewportSize({ width: 390, height: 800 });
  await expect.poll(() => panel.boundingBox()).toMatchObject({ x: 0, width: 390 });
  await expectAccessible(page);
  await openBotSettings(page, "Identity");
  await app.setFaults({ refuse: { [`/v1/projects/${bot.id}/agents`]: 500 } });
  await field("Blurb").fill("Answers the phone.");
  await page.getByText("Couldn't save the bot's description").waitFor();
  expect(await field("Blurb").inputValue()).toBe("Answers the phone.");
  await page.keyboard.press("Escape");
  await page.getByRole("textbox", { name: "Message Kay" }).waitFor();
  await page.setViewportSize({ width: 1440, height: 900 });
});

test("identity and soul change the bot, and a refused save keeps the text", async () => {
  const bot = await setUpBot(app, page, "Ida");
  const identity = await openBotSettings(page, "Identity");
  await field("Name").fill("Ida ");
  await field("Title").fill("Bookkeeper");
  await expect.poll(async () => (await storedBot(bot)).title).toBe("Bookkeeper");
  await field("Name").press("End");
  await page.keyboard.type("Rose");
  await page.getByRole("heading", { level: 1 }).getByText("Ida Rose").waitFor();
  await button(identity, "Use purple mascot color").click();
  await expectAccessible(page);

  const chooser = identity.locator("input[type=file]");
  await chooser.setInputFiles({ name: "notes.png", mimeType: "image/png", buffer: Buffer.from("plain text") });
  await identity.getByText("Choose a PNG, JPEG, GIF, or WebP image").waitFor();
  const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 64, height: 64 } });
  await chooser.setInputFiles({ name: "face.png", mimeType: "image/png", buffer: picture });
  await identity.getByRole("radio", { name: "Circle", checked: true }).waitFor();
  await field("Blurb").fill("Keeps the books.");
  await button(identity, "View full").click();
  await expectAccessible(page);
  await page.keyboard.press("Escape");
  await expect.poll(async () => (await storedBot(bot)).description).toBe("Keeps the books.");

  const soul = await openBotSettings(page, "Soul");
  const editor = field("Standing instructions (SOUL.md)");
  await button(soul, "Edit").click();
  await expect.poll(() => hasFocus(editor)).toBe(true);
  await editor.fill("あ".repeat(8001));
  await soul.getByText("24,003 / 24,000 bytes — not saved").waitFor();
  await app.setFaults({ refuse: { [`/v1/projects/${bot.id}/agents`]: 500 } });
  await editor.fill('Sign off with "Yours, Ida"');
  await soul.getByText("Not saved. Your text is kept here.").waitFor();
  expect(await editor.inputValue()).toBe('Sign off with "Yours, Ida"');
  await expectAccessible(page);
  await app.setFaults({ pace: 0 });
  await button(soul, "Save again").click();
  await expect.poll(async () => (await storedBot(bot)).soul).toBe('Sign off with "Yours, Ida"');
  await expectReply(page, "hello", "Yours, Ida");

  await page.reload();
  await page.getByRole("heading", { level: 1 }).getByText("Ida Rose").waitFor();
  await expect
    .poll(() => storedBot(bot))
    .toMatchObject({
      color: "purple",
      avatarCrop: "circle",
      description: "Keeps the books.",
    });
});

test("an operation that fails after its panel has closed is reported, and typed text survives a reload", async () => {
  const bot = await setUpBot(app, page, "Gone");
  await callApi(page, "POST", `/api/bots/${bot.id}/secrets`, { name: "MY_KEY", value: "1" });
  const secrets = await openBotSettings(page, "Secrets");
  await button(secrets, "Remove MY_KEY").waitFor();
  const platformPath = `/v1/projects/${bot.id}/secrets`;
  const refuse = { [platformPath]: 500 };
  await app.setFaults({ delay: { [platformPath]: 600_000 }, refuse });
  await button(secrets, "Remove MY_KEY").click();
  await button(page.getByRole("alertdialog"), "Remove secret").click();
  await button(botSettingsPanel(page), "Close settings").click();
  await app.setFaults({ refuse }); // Replacing the faults ends their delays.
  const notice = page.getByRole("alert").filter({ hasText: "Remove MY_KEY from Gone" });
  await notice.waitFor();
  await app.setFaults({ delay: { [`${platformPath}/`]: 600_000 } });

  // The result is shown in the section that is open when the second attempt ends.
  await button(notice, "Try again").click();
  await openBotSettings(page, "Secrets");
  await secrets.getByText("Removing…").waitFor();
  await app.setFaults({ pace: 0 });
  await secrets.getByText("No secrets yet").waitFor();

  const memory = await openBotSettings(page, "Memory");
  await field("Bot memory").fill("Call me Captain");
  const soul = await openBotSettings(page, "Soul");
  await button(soul, "Edit").click();
  await field("Standing instructions (SOUL.md)").fill("a".repeat(24_001));
  await page.reload();
  await openBotSettings(page, "Soul");
  await soul.getByText("24,001 / 24,000 bytes — not saved").waitFor();
  await openBotSettings(page, "Memory");
  await button(memory, "Save").click();
  await expect.poll(() => button(memory, "Save").isDisabled()).toBe(true);
  expect(await field("Bot memory").inputValue()).toBe("Call me Captain");
});

test("memory is edited without losing the bot's text or the user's", async () => {
  const bot = await setUpBot(app, page, "Mem");
  const memory = await openBotSettings(page, "Memory");
  await field("Bot memory").fill("Call me Captain");
  await writeComputerFile(page, bot, MEMORY_FILE, "Written by the bot");
  await field("Bot memory").press("Escape");
  await botSettingsPanel(page).waitFor({ state: "detached" });
  await openBotSettings(page, "Memory");
  await button(memory, "Save").click();
  await memory.getByText("Mem changed this file while you were editing.").waitFor();
  await expectAccessible(page);
  await button(memory, "Reload").click();
  await expect.poll(() => field("Bot memory").inputValue()).toBe("Written by the bot");
  await memory.getByRole("region", { name: "Unsaved draft" }).getByText("Call me Captain", { exact: true }).waitFor();
  await field("Bot memory").fill("Written by the bot\nCall me Captain");
  await button(memory, "Save").click();
  await memory.getByText("2 of 200 lines").waitFor();

  await field("New topic name").fill("clients");
  await page.keyboard.press("Enter");
  await field("Memory file clients.md").waitFor();
  await button(memory, "Save").click();
  await button(memory, "clients.md").waitFor();
  await button(memory, "Delete clients.md").click();
  await button(page, "Delete file").click();
  await memory.getByText("None yet.").waitFor();
  await expectReply(page, "hello", "Captain");

  await putToSleep(page, bot);
  await openBotSettings(page, "Alerts");
  await openBotSettings(page, "Memory");
  await memory.getByText("Mem's computer is asleep.").waitFor();
  expect(await memory.getByRole("meter").count()).toBe(0);
});

test("rules and permissions act on the bot, and Usage sums its turns", async () => {
  const bot = await setUpBot(app, page, "Rue");
  const access = await openBotSettings(page, "Access");
  const commands = access.getByRole("radiogroup", { name: "Run commands" });
  const expectSavedRule = () => expect.poll(async () => (await storedBot(bot)).approvalRules?.run);
  await commands.getByRole("radio", { name: "Block" }).click();
  await expectSavedRule().toBe("block");
  await expectReply(page, "run `touch one`", "Blocked by your rules");
  await expectAccessible(page);
  await commands.getByRole("radio", { name: "Allow", exact: true }).click();
  await expectSavedRule().toBe("allow");
  await expectReply(page, "run `touch two; echo $((6 * 7))00`", "4200");

  const permissions = await openBotSettings(page, "Permissions");
  await permissions.getByRole("button", { name: /Ask for approval/ }).click();
  await page.getByRole("menuitemradio", { name: /Approve for me/ }).click();
  await permissions.getByRole("switch").click();
  await (await openBotSettings(page, "Alerts")).getByRole("switch").click();
  await expect
    .poll(() => storedBot(bot))
    .toMatchObject({ approvalMode: "auto", keepGoing: true, notifications: false });

  const model = await openBotSettings(page, "Model");
  await model.locator("[aria-haspopup]").click();
  await model.getByRole("dialog").waitFor();
  await page.keyboard.press("Escape");
  await model.getByRole("dialog").waitFor({ state: "detached" });
  expect(await model.isVisible()).toBe(true);

  const usage = await openBotSettings(page, "Usage");
  await usage.getByText("Cost paid from your Orvane balance.").waitFor();
  await expectAccessible(page);
});

test("the default model, alerts and live pages hold in the next thread", async () => {
  const bot = await setUpBot(app, page, "Nox");
  await app.setFaults({ pace: 0 });
  const profile = page.getByRole("dialog", { name: "Nox's profile" });
  await button(page, "Open Nox's profile").first().click();
  await button(profile, "All settings").click();
  await botSettingsPanel(page).waitFor();
  const model = await openBotSettings(page, "Model");
  await model.locator("[aria-haspopup]").click();
  await model.getByRole("menuitemradio", { name: /^Alder/ }).click();

  const notified = await page.evaluateHandle(() => {
    const bodies: string[] = [];
    new EventSource("/api/events").onmessage = ({ data }) => {
      const frame = JSON.parse(data);
      if (frame.kind === "notify") bodies.push(frame.notification.body);
    };
    return bodies;
  });
  await makeBotSay(page, "With alerts");
  await (await openBotSettings(page, "Alerts")).getByRole("switch").click();
  await expect.poll(() => storedBot(bot)).toMatchObject({ notifications: false });
  const experimental = await openBotSettings(page, "Experimental");
  await experimental.getByRole("switch", { name: "Live pages", checked: true }).click();
  await experimental.getByText("Set for this bot").waitFor();
  await expectAccessible(page);

  await button(page, "Open Nox's profile").first().click();
  await button(profile, "New thread").click();
  await page.getByRole("heading", { name: "A fresh thread" }).waitFor();
  await expectReply(page, "which model are you", "runs on alder");
  await expectReply(page, "show a page: <h1>Hello</h1>", "may not show live pages");
  expect(await page.getByRole("log").locator("iframe").count()).toBe(0);
  expect(await notified.jsonValue()).toEqual(["With alerts"]);

  await button(await openBotSettings(page, "Overview"), "Set up with the bot").click();
  await page.getByRole("log").getByText("What am I for?").first().waitFor();
});

test("a skill comes back only after its review, and a library skill is restored and installed", async () => {
  await setUpBot(app, page, "Sky");
  for (const body of ["Water the ferns.", "Water the roses."])
    await callApi(page, "POST", "/api/skill-library/watering", { body });
  for (let index = 0; index < 12; index++)
    await callApi(page, "POST", `/api/skill-library/weeding-${index}`, { body: "Pull the weeds." });
  const skills = await openBotSettings(page, "Skills");
  await skills
    .getByRole("switch", { name: /^Disable / })
    .first()
    .click();
  await skills.getByRole("switch", { name: /^Enable / }).click();
  const review = page.getByRole("dialog", { name: /before enabling$/ });
  await review.waitFor();
  await expectAccessible(page);
  await page.keyboard.press("Escape");
  await skills.getByRole("switch", { name: /^Enable / }).click();
  await button(review, "Enable reviewed skill").click();
  await skills.getByRole("switch", { name: /^Enable / }).waitFor({ state: "detached" });

  await skills.getByRole("button", { name: /^watering v2/ }).click();
  await button(skills, "Restore").click();
  await skills.getByText("Restored v1 as v3.").waitFor();
  await button(skills, "Install").first().click();
  const result = skills.getByText("watering v3 is on Sky now.");
  await result.waitFor();
  const { y = 0, height = 0 } = (await result.boundingBox()) ?? {};
  // The result is visible, although the list above it is longer than the window.
  expect(y + height).toBeLessThanOrEqual(await page.evaluate(() => innerHeight));
  await expectAccessible(page);
  await expectReply(page, 'use the skill "watering"', "Water the ferns.");
  await expectReply(page, 'save this as a skill "watering": Water the cacti.', "version 4");
  await button(skills, "v4").waitFor(); // in the open list of versions
  await sendMessage(page, "write `.zendrel/opencode/skills/watering/SKILL.md`: Water the moss.");
  await button(page, "Allow once").click();
  await page.getByRole("log").getByText("I wrote").waitFor();
  await button(skills, "Install").first().click();
  await skills.getByText("watering v4 is on Sky now. The text that was edited there is kept").waitFor();
});

test("the voice channel is connected with a key, keeps its settings and is disconnected", async () => {
  await setUpBot(app, page, "Cal");
  const channels = await openBotSettings(page, "Channels");
  const key = channels.getByLabel("Sonvik API key");
  await key.fill("short");
  await key.press("Enter");
  await channels.getByRole("alert").waitFor();
  await key.fill("a-key-that-is-long-enough");
  await key.press("Enter");
  await channels.getByLabel("Language").selectOption("German");
  await channels.getByLabel("Room").selectOption("0.75");
  await channels.getByRole("status", { name: "Saved" }).waitFor();
  await expectAccessible(page);

  await openBotSettings(page, "Alerts");
  await openBotSettings(page, "Channels");
  expect(await channels.getByLabel("Language").inputValue()).toBe("de");
  expect(await channels.getByLabel("Room").inputValue()).toBe("0.75");
  await button(channels, "Disconnect").click();
  await button(page.getByRole("alertdialog"), "Disconnect").click();
  await key.waitFor();
});
