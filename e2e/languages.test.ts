import { readFileSync } from "node:fs";
import type { BrowserContext, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { LATER_MESSAGES } from "@/i18n/en/later-messages";
import { type RunningApp, startApp } from "./app";
import { openSettings } from "./app-settings";
import { callApi, expectReply, makeBotSay, sendMessage, setUpBot } from "./conversation";

let app: RunningApp;
/** A separate device for each test, so that tests do not depend on each other's language or faults. */
let device: BrowserContext;
beforeAll(async () => {
  app = await startApp();
});
afterEach(async () => {
  await app.setFaults({});
  await device.close();
});
afterAll(() => app?.stop());

async function signIn(): Promise<Page> {
  device = await app.browser.newContext({ viewport: { width: 1100, height: 750 } });
  return app.signIn(device);
}

const languageOf = (page: Page) => page.locator("html").getAttribute("lang");
const savedLanguage = (page: Page) => page.evaluate(async () => (await (await fetch("/api/config")).json()).language);

async function chooseLanguage(page: Page, code: string): Promise<void> {
  const picker = page.locator("select", { has: page.locator("option[value=ja]") });
  await picker.focus();
  await picker.selectOption({ value: code });
}

const tableOf = (code: string) => new RegExp(`/${code}-[^/]+\\.js$`);

interface HeldTable {
  /** Resolves to the URL of the messages file, once the page has requested it. */
  requested(): Promise<string>;
  release(): void;
}

/** Delays the messages file of a language until `release` is called. */
async function holdTable(page: Page, code: string): Promise<HeldTable> {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  let address = "";
  await page.route(tableOf(code), async (route) => {
    address = route.request().url();
    await released;
    await route.continue();
  });
  return {
    async requested() {
      await expect.poll(() => address).not.toBe("");
      return address;
    },
    release,
  };
}

/** A name with characters that a faulty insertion into a translated text would replace. */
const BOT_NAME = "{count} $&";

test("another language changes every open screen at once and loses nothing", async () => {
  const page = await signIn();
  await setUpBot(app, page, BOT_NAME);
  await app.setFaults({ pace: 0 });
  await expectReply(page, "help", "I understand these sentences");
  await makeBotSay(page, `${"A long answer. ".repeat(400)}`.trim());
  // This reply takes several minutes, unless the pace is changed.
  const reply = `this reply is long ${"and longer ".repeat(300)}and ends`;
  await app.setFaults({ pace: 500 });
  await sendMessage(page, `say: ${reply}`);
  const log = page.getByRole("log");
  await log.getByText("this reply is long").waitFor();
  await page.getByRole("textbox", { name: `Message ${BOT_NAME}` }).fill("half a thought");
  // Use the wheel, because only user input stops the transcript from following the reply.
  const scrollTop = () =>
    log.locator("xpath=ancestor-or-self::*[contains(@class, 'overflow-y-auto')][1]").evaluate((it) => it.scrollTop);
  await log.hover();
  const scrollToTop = async () => {
    await page.mouse.wheel(0, -100_000);
    return scrollTop();
  };
  // Scroll again if a row above grows meanwhile, because the browser then keeps the view in place.
  await expect.poll(scrollToTop).toBe(0);
  await page.mouse.wheel(0, 120);
  await expect.poll(scrollTop).toBe(120);

  await openSettings(page, "General");
  await chooseLanguage(page, "de");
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

  expect(await page.getByRole("textbox", { name: `Nachricht an ${BOT_NAME}` }).inputValue()).toBe("half a thought");
  expect(await scrollTop()).toBe(120);
  await log
    .getByText(/Zeilen?$/)
    .first()
    .waitFor();
  await page.getByRole("button", { name: "Diesen Zug stoppen" }).last().waitFor();
  await app.setFaults({ pace: 0 });
  await log.getByText(reply, { exact: true }).waitFor();
});

test("a start shows nothing before its language has loaded", async () => {
  const page = await signIn();
  await callApi(page, "PATCH", "/api/config", { language: "de" });
  const german = await holdTable(page, "de");
  await page.reload({ waitUntil: "commit" });
  await german.requested();
  expect(await page.locator("#root").innerText()).toBe("");
  german.release();
  await page.getByLabel("Bots und Nachrichten durchsuchen").waitFor();
});

test("a language that cannot be loaded leaves the current one", async () => {
  const page = await signIn();
  await openSettings(page, "General");
  await page.route(tableOf("fr"), (route) => route.abort());
  await chooseLanguage(page, "fr");
  await page.getByRole("alert").getByText("Could not load this language").waitFor();
  expect([await languageOf(page), await savedLanguage(page)]).toEqual(["en", ""]);
  await page.unroute(tableOf("fr"));
  await chooseLanguage(page, "fr");
  await expect.poll(() => languageOf(page)).toBe("fr");
});

test("of several languages that are chosen quickly the last wins, however long the first takes", async () => {
  const page = await signIn();
  await openSettings(page, "General");
  const spanish = await holdTable(page, "es");
  await chooseLanguage(page, "es");
  await chooseLanguage(page, "ja");
  await chooseLanguage(page, "de");
  await expect.poll(() => languageOf(page)).toBe("de");
  const address = await spanish.requested();
  spanish.release();
  // Wait until the app has loaded the Spanish messages: this import resolves after the app's own import of the same
  // module.
  await page.evaluate(`import(${JSON.stringify(address)}).then(() => {})`);
  expect([await savedLanguage(page), await languageOf(page)]).toEqual(["de", "de"]);

  // An empty value selects "System".
  await chooseLanguage(page, "");
  await expect.poll(() => languageOf(page)).toBe("en");
});

test.each([
  ["uk-UA", "uk"],
  ["pt-PT", "pt"],
  ["zh-HK", "zh-hk"],
  ["ru-UA", "en"],
])("a browser set to %s starts in %s", async (locale, language) => {
  device = await app.browser.newContext({ locale });
  const page = await device.newPage();
  await page.goto(app.address);
  await page.getByRole("main").waitFor();
  expect(await languageOf(page)).toBe(language);
});

test("the code that loads at the start uses no text that loads later", () => {
  const files = readFileSync("dist/page/index.html", "utf8").match(/assets\/[\w-]+\.js/g) ?? [];
  const code = files.map((file) => readFileSync(`dist/page/${file}`, "utf8")).join("\n");
  const words = new Set(code.match(/(?<=["'`])[\w.-]+(?=["'`])/g));
  expect(words.size).toBeGreaterThan(1000);
  expect(Object.keys(LATER_MESSAGES).filter((key) => words.has(key))).toEqual([]);
});
