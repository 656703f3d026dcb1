import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await app.setFaults({ pace: 1 });
});
afterAll(() => app?.stop());

const requestIn = (window: Page) => window.getByRole("region", { name: "Pending approval" });
const questionIn = (window: Page) => window.getByRole("region", { name: / is asking$/ });
const fieldIn = (window: Page) => window.getByRole("textbox", { name: /^Message / });

async function sendToBot(text: string): Promise<void> {
  await fieldIn(page).fill(text);
  await fieldIn(page).press("Enter");
}

test("a bot deletes only what the user has approved, from either window", async () => {
  const words = "all that was written down about the garden in the last years ".repeat(6);
  await sendToBot(`run \`echo ${words}> garden.txt && rm garden.txt\``);
  await requestIn(page).getByText("Delete something?").waitFor();
  await expectAccessible(page);
  const command = requestIn(page).getByRole("region", { name: "Approval details to review" });
  expect(await command.textContent()).toContain(`${words}> garden.txt && rm garden.txt`);
  expect(await command.evaluate((text) => text.scrollHeight <= text.clientHeight)).toBe(true);
  expect(await fieldIn(page).isDisabled()).toBe(true);

  // A laptop of 1366 by 768 pixels at 200 % zoom.
  const { width, height } = page.viewportSize() ?? { width: 0, height: 0 };
  await page.setViewportSize({ width: 683, height: 312 });
  await requestIn(page).getByText("Delete something?").hover();
  await page.mouse.wheel(0, 500);
  // The wheel event returns before the browser has scrolled.
  const allow = requestIn(page).getByRole("button", { name: "Allow once" });
  await expect.poll(() => allow.evaluate((button) => button.getBoundingClientRect().bottom)).toBeLessThan(312);
  await page.setViewportSize({ width, height });

  await page.reload();
  const other = await app.open();
  await requestIn(other).waitFor();
  await requestIn(page).getByRole("button", { name: "Allow once" }).dblclick();
  await page.getByRole("log").getByText("ran and printed nothing").waitFor();
  await expect.poll(() => fieldIn(other).isEnabled()).toBe(true);

  await sendToBot("write `notes.txt`: Milk\ndelete `notes.txt`");
  await requestIn(other).getByText("Change a file?").waitFor();
  await requestIn(other).getByRole("button", { name: "Allow once" }).click();
  await requestIn(page).getByText("Delete something?").waitFor();
  await requestIn(page).getByRole("button", { name: "Deny" }).click();
  await page.getByRole("log").getByText("You said no").waitFor();
  await expect.poll(() => fieldIn(other).isEnabled()).toBe(true);
  await sendToBot("read `notes.txt`");
  await page.getByRole("log").getByText("Milk", { exact: true }).waitFor();
});

test("an approval request that arrives while the user is typing does not cut off the sentence", async () => {
  await sendToBot("think for 1 seconds\nrun `rm -f notes.txt`");
  await page.keyboard.type("Then ask");
  await requestIn(page).waitFor();
  await page.keyboard.press("Control+A");
  await page.keyboard.press("Delete");
  await page.keyboard.type("Then tell Milo");
  await page.keyboard.press("Enter"); // Sends nothing, because the bot waits for approval.
  expect(await fieldIn(page).inputValue()).toBe("Then tell Milo");
  await requestIn(page).getByRole("button", { name: "Allow once" }).click();
  await page.getByRole("log").getByText("rm -f notes.txt ran and printed nothing").waitFor();
  await fieldIn(page).and(page.locator(":focus")).waitFor();
  expect(await fieldIn(page).inputValue()).toBe("Then tell Milo");
  await fieldIn(page).fill("");
});

test("a click just as a request appears does not answer it, because it was meant for what was there before", async () => {
  const isHitAtFirst = (name: string) =>
    page.evaluate(async (name) => {
      for (;;) {
        const button = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === name);
        const { x = 0, y = 0, width = 0, height = 0 } = button?.getBoundingClientRect() ?? {};
        if (button) return button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
        await new Promise(requestAnimationFrame);
      }
    }, name);
  await sendToBot('run `uptime`\nask me "Tea or coffee?" (tea, coffee)');
  expect(await isHitAtFirst("Allow once")).toBe(false);
  await requestIn(page).getByRole("button", { name: "Allow once" }).click();
  expect(await isHitAtFirst("Skip")).toBe(false);
  await questionIn(page).getByRole("button", { name: "Skip" }).click();
  await page.getByRole("log").getByText("You left “Tea or coffee?” open").waitFor();
});

test("a bot that gets work from another one can ask for approval, which all devices show", async () => {
  await sendToBot("tell @Milo: write `handed.txt`: hello");
  await page.getByText("I handed it to").waitFor();
  await sendToBot("say: Go on"); // A new device opens the bot that was used last.
  await page.getByRole("log").getByText("Go on", { exact: true }).waitFor();
  const device = await app.browser.newContext();
  await (await app.signIn(device)).getByRole("button", { name: /^Milo, Waiting for you/ }).waitFor();
  await device.close();
  await page.getByRole("button", { name: /^Milo, Waiting for you/ }).click();
  await requestIn(page).getByText("Change a file?").waitFor();
  await requestIn(page).getByRole("button", { name: "Deny" }).click();
  await page.getByRole("button", { name: "Back", exact: true }).click();
});

test("a question is announced to screen readers and can be answered with a click", async () => {
  await sendToBot('ask me "Tea or coffee?" (tea, coffee)');
  await questionIn(page).and(page.locator(':not([aria-live="off"] *)')).waitFor();
  await questionIn(page).getByRole("button", { name: "coffee" }).click();
  await page.getByRole("log").getByText("with: coffee").waitFor();
  await sendToBot('ask me "Milk or sugar?" (milk, sugar)');
  await questionIn(page).getByRole("textbox").fill("Both");
  await questionIn(page).getByRole("button", { name: "Send answer" }).click();
  await page.getByRole("log").getByText("with: Both").waitFor();
});

test("a typed answer survives a reload and another layout, and sending it returns the focus to an empty composer", async () => {
  await sendToBot('ask me "Which day?" (Monday)');
  const ownAnswer = questionIn(page).getByRole("textbox");
  // Otherwise, Android keyboards show "Next" instead of Enter, which focuses the next field and sends nothing.
  expect(await ownAnswer.getAttribute("enterkeyhint")).toBe("send");
  await ownAnswer.fill("Friday");
  await page.reload();
  await expect.poll(() => ownAnswer.inputValue()).toBe("Friday");
  const { width, height } = page.viewportSize() ?? { width: 0, height: 0 };
  const wideLayout = await ownAnswer.elementHandle();
  await page.setViewportSize({ width: 683, height });
  await wideLayout?.waitForElementState("hidden");
  await expect.poll(() => ownAnswer.inputValue()).toBe("Friday");
  await ownAnswer.press("End");
  await ownAnswer.press("Shift+Enter");
  await page.keyboard.type("at nine");
  await ownAnswer.press("Enter");
  await page
    .getByRole("log")
    .getByText(/with: Friday\s+at nine/)
    .waitFor();
  await fieldIn(page).and(page.locator(":focus")).waitFor();
  await page.keyboard.type("Thanks");
  expect(await fieldIn(page).inputValue()).toBe("Thanks");
  await page.setViewportSize({ width, height });
});

test("a typed answer in a form of several questions can have several lines", async () => {
  const questions = ["Day?", "Time?"].map((question) => ({ question, options: [{ label: "Any" }] }));
  await sendToBot(`call \`question\` with ${JSON.stringify({ questions })}`);
  const form = page.getByRole("form", { name: "Questions from your bot" });
  await form.getByText("Any").click();
  await form.getByText("Time?").waitFor();
  await form.getByText("Something else").click();
  await page.keyboard.type("Nine");
  await page.keyboard.press("Shift+Enter");
  await page.keyboard.type("or ten");
  expect(await form.getByRole("textbox").inputValue()).toBe("Nine\nor ten");
  await page.keyboard.press("Enter");
  await form.waitFor({ state: "detached" });
});

test("a command that still waited for approval when the app ended is not shown as run", async () => {
  await sendToBot("run `echo never-approved`");
  await requestIn(page).waitFor();
  await app.restart();
  await page.reload();
  await page
    .getByRole("log")
    .getByLabel("Not approved · Failed")
    .last()
    .and(page.locator(':has-text("never-approved")'))
    .waitFor();
});
