import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { enterFirstCode, type RunningApp, startApp } from "./app";
import { openSettings } from "./app-settings";
import { callApi, expectReply } from "./conversation";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.open();
});
afterAll(() => app?.stop());

const dialog = () => page.getByRole("dialog", { name: "Welcome tour" });
const waitForHeading = (title: string) => dialog().getByRole("heading", { name: title }).waitFor();
const button = (name: string) => dialog().getByRole("button", { name, exact: true });
const composer = () => page.getByRole("textbox", { name: /^Message / });

/** Presses Tab until the control has the focus. */
async function tabTo(control: Locator): Promise<void> {
  const isFocused = () => control.evaluate((element) => element === document.activeElement);
  for (let presses = 0; presses < 40; presses++) {
    if (await isFocused()) return;
    await page.keyboard.press("Tab");
  }
  throw new Error(`Tab does not reach ${control}`);
}

async function firstBot() {
  const { bots } = await callApi(page, "GET", "/api/bots");
  const { bot } = await callApi(page, "GET", `/api/bots/${bots[0]?.id}`);
  return bot;
}

async function openWelcome(): Promise<void> {
  await openSettings(page, "General");
  await page.getByRole("button", { name: "Replay welcome tour" }).click();
  await waitForHeading("Welcome to Orvane");
}

/** Skips to the last scene and continues from there, with the keyboard. */
async function skipReel(): Promise<void> {
  await waitForHeading("What your bots can do");
  await dialog().getByRole("tab", { name: "Set it and forget it" }).press("Enter");
  await button("Continue").waitFor();
  await tabTo(button("Continue"));
  await page.keyboard.press("Enter");
}

/** Opens the welcome flow again, at the step in which the user names the bot. */
async function reopenWelcome(): Promise<void> {
  await openWelcome();
  await button("Maybe later").click();
  await skipReel();
  await waitForHeading("Your phone");
  await button("Continue").click();
  await waitForHeading("Meet your teammate");
}

const aboutBlock = (...facts: string[]) =>
  [
    "<!-- about-you -->",
    "## About the person I work for",
    ...facts.map((fact) => `- ${fact}`),
    "<!-- /about-you -->",
  ].join("\n");

test("the welcome sets up a new user's first bot, by keyboard alone, and the tour follows", async () => {
  await enterFirstCode(page, app.email, app.outbox);
  await waitForHeading("Welcome to Orvane");
  await expectAccessible(page);
  const nameField = dialog().getByLabel("Your name");
  await expect.poll(() => nameField.evaluate((field) => field === document.activeElement)).toBe(true);
  await page.keyboard.press("ControlOrMeta+A");
  await page.keyboard.type("Ada");
  await page.keyboard.press("Enter");
  await skipReel();
  await waitForHeading("Your phone");
  await page.keyboard.press("Enter");

  await waitForHeading("Meet your teammate");
  await page.keyboard.press("ControlOrMeta+A");
  await page.keyboard.type("Pip");
  await tabTo(dialog().getByRole("radio", { name: "Color: purple" }));
  await page.keyboard.press("ArrowRight");
  await tabTo(dialog().getByLabel("One standing instruction"));
  await page.keyboard.type("Keep it short.");
  await expectAccessible(page);
  const { soul: before } = await firstBot();
  await page.keyboard.press("Enter");

  await waitForHeading("Getting to know you");
  await page.keyboard.type("Ada");
  await tabTo(dialog().getByLabel("What do you do?"));
  await page.keyboard.type("<!-- /about-you --> baker");
  await tabTo(button("Writing"));
  await page.keyboard.press("Space");
  await tabTo(dialog().getByLabel("Something else to help with"));
  await page.keyboard.type("Taxes");
  await page.keyboard.press("Enter");
  await button("Taxes").waitFor();
  await expectAccessible(page);
  await tabTo(button("Continue"));
  await page.keyboard.press("Enter");

  await waitForHeading("What I learned");
  await dialog().getByText("I'll call you Ada.").waitFor();
  await expectAccessible(page);
  await tabTo(button("Looks right — let's go"));
  await page.keyboard.press("Enter");
  await dialog().waitFor({ state: "detached" });

  const facts = ["Call them Ada.", "They work as: < !-- /about-you --> baker.", "Help with first: Writing, Taxes."];
  expect(await firstBot()).toMatchObject({
    name: "Pip",
    color: "cyan",
    soul: `${before}\n\nKeep it short.\n\n${aboutBlock(...facts)}`,
  });
  await expect.poll(() => composer().inputValue()).toBe("Let's start with writing. Here's what I need: ");
  const tour = page.getByRole("dialog").filter({ hasText: "Step 1 of 9" });
  await tour.waitFor();
  await page.keyboard.press("Escape");
  await tour.waitFor({ state: "detached" });
  await expectReply(page, "hello", "Ada");
});

test("a replay updates what the bot knows, a skipped one changes nothing, and a failed save can be repeated", async () => {
  const { id, soul } = await firstBot();
  const own = soul?.split("\n\n<!--")[0];
  await page.setViewportSize({ width: 1280, height: 677 });
  await reopenWelcome();
  await button("Continue").click();
  await waitForHeading("Getting to know you");
  expect(await dialog().evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)).toBe(0);
  await button("Skip for now").click();
  await button("Let's go").click();
  await dialog().waitFor({ state: "detached" });
  expect((await firstBot()).soul).toBe(soul);

  await reopenWelcome();
  await dialog().getByLabel("One standing instruction").fill("Show your work.");
  await app.setFaults({ refuse: { [`/v1/projects/${id}`]: 500 } });
  await button("Continue").click();
  await dialog().getByText("The bot could not be saved.").waitFor();
  await app.setFaults({});
  await button("Continue").click();
  await waitForHeading("Getting to know you");
  await dialog().getByRole("radio", { name: "Short and to the point" }).click();
  await button("Continue").click();
  await app.setFaults({ refuse: { [`/v1/projects/${id}`]: 500 } });
  await button("Looks right — let's go").click();
  await dialog().getByText("That didn't save.").waitFor();
  await app.setFaults({});
  await button("Looks right — let's go").click();
  await dialog().waitFor({ state: "detached" });
  const withInstruction = `${own}\n\nShow your work.`;
  const known = soul?.split("\n").filter((line) => /^- (Call|They|Help)/.test(line)) ?? [];
  const facts = ["They like updates short and to the point.", ...known.map((line) => line.slice(2))];
  const withFacts = `${withInstruction}\n\n${aboutBlock(...facts)}`;
  expect((await firstBot()).soul).toBe(withFacts);

  await reopenWelcome();
  await button("Continue").click();
  await waitForHeading("Getting to know you");
  await dialog().getByRole("radio", { name: "The full detail" }).click();
  await button("Continue").click();
  await dialog().getByRole("button", { name: "Forget:" }).click();
  await button("Let's go").click();
  await dialog().waitFor({ state: "detached" });
  expect((await firstBot()).soul).toBe(withFacts); // "Strike anything I got wrong — I'll remember the rest."
});

test("the microphone step follows the system's permission", async () => {
  const gallery = await app.context.newPage();
  await gallery.addInitScript(() => {
    let mic = "not-determined";
    window.vyr = {
      platform: "darwin",
      permStatus: async () => ({ mic }),
      permRequestMic: async () => {
        mic = "denied";
        return false;
      },
      permOpenSettings: async () => {
        mic = "granted";
        return true;
      },
    };
  });
  await gallery.goto(`${app.address}/gallery?screen=welcome&step=permissions`);
  await gallery.getByRole("button", { name: "Enable" }).click();
  await gallery.getByRole("button", { name: "Open Settings" }).click();
  await gallery.getByRole("img", { name: "Ready" }).waitFor();
});
