import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";
import { openSettings } from "./app-settings";
import { makeBotSay, sendMessage, setUpBot } from "./conversation";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await setUpBot(app, page, "Ada");
});
afterAll(() => app?.stop());

const languageOf = (window: Page) => window.locator("html").getAttribute("lang");

async function chooseLanguage(name: string): Promise<void> {
  const picker = page.getByRole("dialog").getByRole("combobox").first();
  await picker.focus();
  await picker.selectOption(name);
}

/** Holds back the requests for a language's table until the returned function is called. */
async function holdTable(code: string): Promise<() => void> {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route(tableOf(code), async (route) => {
    await released;
    await route.continue();
  });
  return release;
}

const tableOf = (code: string) => new RegExp(`/${code}-[^/]+\\.js$`);
const savedLanguage = () => page.evaluate(async () => (await (await fetch("/api/config")).json()).language);

test("another language changes every open screen at once and loses nothing", async () => {
  await app.faults({ pace: 0 });
  await makeBotSay(page, `${"A long answer. ".repeat(400)}`.trim());
  // Takes a minute, unless the pace is changed.
  const reply = `this reply is long ${"and longer ".repeat(300)}and ends`;
  await app.faults({ pace: 100 });
  await sendMessage(page, `say: ${reply}`);
  const log = page.getByRole("log");
  await log.getByText("this reply is long").waitFor();
  const draft = page.getByRole("textbox", { name: "Message Ada" });
  await draft.fill("half a thought");
  const scroller = log.locator("xpath=ancestor-or-self::*[contains(@class, 'overflow-y-auto')][1]");
  await scroller.evaluate((element) => element.scrollTo({ top: 120 }));
  await expect.poll(() => scroller.evaluate(({ scrollTop }) => scrollTop)).toBe(120);

  await openSettings(page, "General");
  await chooseLanguage("Deutsch");
  const dialog = page.getByRole("dialog", { name: "Einstellungen" });
  await dialog.getByRole("heading", { name: "Allgemein" }).waitFor();
  expect(await languageOf(page)).toBe("de");
  expect(await dialog.getByRole("combobox", { name: "Sprache der App" }).evaluate((it) => it.matches(":focus"))).toBe(
    true,
  );
  await dialog.getByRole("searchbox").fill("Sprache");
  await dialog.getByRole("heading", { name: "Allgemein" }).waitFor();
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });

  expect(await page.getByRole("textbox", { name: "Nachricht an Ada" }).inputValue()).toBe("half a thought");
  expect(await scroller.evaluate(({ scrollTop }) => scrollTop)).toBe(120);
  await page.getByRole("button", { name: "Diesen Zug stoppen" }).last().waitFor();
  await app.faults({ pace: 0 });
  await log.getByText(reply, { exact: true }).waitFor();
});

test("a start shows nothing before its language has loaded", async () => {
  const release = await holdTable("de");
  const requested = page.waitForRequest(tableOf("de"));
  await page.reload({ waitUntil: "commit" });
  await requested;
  expect(await page.locator("#root").innerText()).toBe("");
  release();
  await page.getByRole("textbox", { name: "Nachricht an Ada" }).waitFor();
  await page.unroute(tableOf("de"));
});

test("a language that cannot be loaded leaves the current one, and of several choices the last wins", async () => {
  await page.evaluate(() => fetch("/api/config", { method: "PATCH", body: JSON.stringify({ language: "" }) }));
  await page.reload();
  await openSettings(page, "General");
  await page.route(tableOf("fr"), (route) => route.abort());
  await chooseLanguage("Français");
  await page.getByRole("alert").getByText("Could not load this language").waitFor();
  expect([await languageOf(page), await savedLanguage()]).toEqual(["en", ""]);
  await page.unroute(tableOf("fr"));
  await chooseLanguage("Français");
  await expect.poll(() => languageOf(page)).toBe("fr");

  const release = await holdTable("es");
  const spanish = page.waitForResponse(tableOf("es"));
  await chooseLanguage("Español");
  await chooseLanguage("日本語");
  await chooseLanguage("Deutsch");
  await expect.poll(() => languageOf(page)).toBe("de");
  release();
  await (await spanish).finished();
  // Another load takes longer than what the Spanish table could still cause.
  await chooseLanguage("Українська");
  await expect.poll(() => languageOf(page)).toBe("uk");
  expect(await savedLanguage()).toBe("uk");
});

test.each([
  ["uk-UA", "uk"],
  ["pt-PT", "pt"],
  ["zh-HK", "zh-hk"],
  ["ru-UA", "en"],
])("a browser set to %s starts in %s", async (locale, language) => {
  const device = await app.browser.newContext({ locale });
  const start = await device.newPage();
  await start.goto(app.address);
  await start.getByRole("main").waitFor();
  expect(await languageOf(start)).toBe(language);
  await device.close();
});
