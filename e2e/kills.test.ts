import { existsSync, mkdirSync, mkdtempSync, readFileSync, readlinkSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { BrowserContext, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import type { Group } from "../src/lib/records/group";
import type { Routine } from "../src/lib/records/routine";
import { type RunningApp, skipWelcome, startApp } from "./app";
import { launchWithProfile } from "./browser";
import { callApi, makeBotSay, messageText, sendMessage, setUpBot, stopButton, waitUntilIdle } from "./conversation";
import { type DesignWindow, startDesignWindow } from "./design";
import { frame, layer, placed } from "./design-canvas";
import { type DesktopApp, pressInDialog } from "./desktop";
import { canShowWindows } from "./display";

/** The number of kills. Increase it for a longer run. */
const KILLS = Number(process.env.KILLS ?? 6);
/** The age after which a draft must survive any crash. */
const DRAFT_AGE_MS = 2000;

const profile = mkdtempSync(join(tmpdir(), "orvane-kills-"));
let app: RunningApp;
let device: BrowserContext;
let page: Page;
let bot: Bot;

beforeAll(async () => {
  app = await startApp();
  device = await launchWithProfile(profile);
  page = await app.signIn(device);
  bot = await setUpBot(app, page, "Survivor");
  await wait(10_000); // The browser writes the sign-in to disk with a delay of several seconds.
});
afterAll(async () => {
  await device?.close();
  await app?.stop();
  rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
});

const field = (window = page) => window.getByRole("textbox", { name: "Message Survivor" });
const notSent = (window = page) => window.getByRole("status").filter({ hasText: "Not sent" });

async function openApp(): Promise<Page> {
  const window = await device.newPage();
  await skipWelcome(window); // A kill can lose the setting that was stored after the sign-in.
  await window.goto(app.address);
  await window.locator(`[data-sidebar-bot-row="${bot.id}"]`).click();
  await field(window).waitFor();
  return window;
}

/** Kills all processes of the browser, and reopens the app with the same profile. */
async function crashBrowser(pid: number): Promise<void> {
  const closed = device.waitForEvent("close");
  process.kill(-pid, "SIGKILL");
  await closed;
  device = await launchWithProfile(profile);
  page = await openApp();
}

/** From the next load of the page on, requests this address as soon as the in-page backend has replaced `fetch`. */
function requestEarly(window: Page, address: string): Promise<unknown> {
  return window.addInitScript((path) => {
    const original = fetch;
    const timer = setInterval(() => {
      if (fetch === original) return;
      clearInterval(timer);
      void fetch(path);
    });
  }, address);
}

async function browserPid(): Promise<number> {
  const session = await device.browser()?.newBrowserCDPSession();
  const found = (await session?.send("SystemInfo.getProcessInfo"))?.processInfo.find(({ type }) => type === "browser");
  if (!found) throw new Error("The browser does not tell its process id");
  return found.id;
}

/** Returns the number of copies of the message that the platform has stored. */
async function countDeliveries(text: string): Promise<number> {
  const transcript = await page.evaluate(
    ({ id, threadId }) => window.orvaneSdk?.session(id, threadId).transcriptSync({ history: true }),
    bot,
  );
  return JSON.stringify(transcript).split(`"text":${JSON.stringify(text)}`).length - 1;
}

/** Sends a message again, as a user would, if the browser was killed before the app had accepted the message. */
async function resendIfUnsent(text: string, composer = field()): Promise<void> {
  const retry = notSent().getByRole("button", { name: "Retry" });
  if (await retry.isVisible())
    await retry.click({ timeout: 1000 }).catch(() => {}); // The message may have been sent in the meantime.
  else if ((await composer.inputValue()) === text) await composer.press("Enter");
}

async function expectDelivered(text: string, message: string): Promise<void> {
  const isDelivered = async () => {
    if ((await countDeliveries(text)) > 0) return true;
    await resendIfUnsent(text);
    return false;
  };
  await expect.poll(isDelivered, { message }).toBe(true);
}

test(`${KILLS} kills lose no message or draft, deliver none twice and leave no turn working`, {
  timeout: KILLS * 120_000,
}, async () => {
  const sent: string[] = [];
  for (let round = 0; round < KILLS; round++) {
    const text = `answer in ${40 + round} words`;
    const draft = `Draft ${round}`;
    const delay = Math.round(Math.random() ** 3 * 1000);
    const place = `round ${round}, ${delay} ms`;
    const pid = await browserPid();
    if (round % 3 === 2) {
      await field().fill(draft);
      if (round % 2 === 0) await page.reload();
      await wait(DRAFT_AGE_MS);
      await crashBrowser(pid);
      await expect.poll(() => field().inputValue(), { message: place }).toBe(draft);
      continue;
    }
    await field().fill(text);
    await wait(DRAFT_AGE_MS);
    if (round % 6 === 0) await app.killPlatform();
    await field().press("Enter");
    await wait(delay);
    if (round % 6 === 3) await app.killPlatform();
    await (round % 3 === 0 ? app.restart() : crashBrowser(pid));

    await expectDelivered(text, place);
    await messageText(page, text).waitFor();
    await waitUntilIdle(page);
    sent.push(text);
  }
  for (const text of sent) expect(await countDeliveries(text), text).toBe(1);
});

test(`${KILLS} kills during a group's round lose no message and no answer`, { timeout: KILLS * 120_000 }, async () => {
  const { bots } = await callApi(page, "GET", "/api/bots");
  const setup = { name: "Crew", memberIds: bots.map(({ id }) => id), setup: {} };
  const { group } = (await callApi(page, "POST", "/api/groups", setup)) as unknown as { group: Group };
  const composer = () => page.getByRole("textbox", { name: "Message Crew" });
  const openGroup = () => page.getByRole("complementary").getByRole("button", { name: "Crew" }).first().click();
  const readRows = async () => {
    const { group: current } = (await callApi(page, "GET", `/api/groups/${group.id}`)) as unknown as { group: Group };
    return (current.messages ?? []).flatMap((row) =>
      row.kind === "text" ? [{ ...row, by: row.from?.name ?? "" }] : [],
    );
  };
  const speakers = bots.map(({ name }) => name).sort();
  await openGroup();
  for (let round = 0; round < KILLS; round++) {
    const words = `round ${round} one two three four five`;
    const delay = Math.round(Math.random() ** 2 * 4000);
    const pid = await browserPid();
    // Without the relay, the page runs the round.
    await app.setFaults(round % 2 === 0 ? {} : { refuse: { "/v1/me/room-runs": 404 } });
    await composer().fill(`say: ${words}`);
    await wait(DRAFT_AGE_MS);
    await composer().press("Enter");
    await wait(delay);
    await crashBrowser(pid);
    await openGroup();
    const waitForOutcome = async () => {
      await resendIfUnsent(`say: ${words}`, composer());
      const said = (await readRows()).filter(({ text }) => text.includes(`round ${round} `));
      return said.map(({ by, text }) => `${by}: ${text}`).sort();
    };
    const expected = [`: say: ${words}`, ...speakers.map((name) => `${name}: ${words}`)].sort();
    await expect.poll(waitForOutcome, { message: `round ${round}, ${delay} ms`, timeout: 60_000 }).toEqual(expected);
  }
  await app.setFaults({});
});

test(`${KILLS} kills while a routine is saved leave it once, or its text in the form`, {
  timeout: KILLS * 120_000,
}, async () => {
  const findRoutines = async (name: string) => {
    const response = (await callApi(page, "GET", "/api/routines")) as unknown as { routines: readonly Routine[] };
    return response.routines.filter((routine) => routine.name === name);
  };
  const openForm = async () => {
    await page.getByRole("button", { name: "Tools" }).hover();
    await page.getByRole("menuitem", { name: "Automations" }).click();
    await page.getByRole("button", { name: "New", exact: true }).click();
    await page.getByRole("menuitem", { name: /^Scheduled task/ }).click();
    await page.getByRole("button", { name: "More options" }).click();
  };
  const instructions = () => page.getByLabel("Add instructions for the bot");
  for (let round = 0; round < KILLS; round++) {
    const name = `Routine ${round}`;
    const delay = Math.round(Math.random() ** 2 * 1000);
    const pid = await browserPid();
    await openForm();
    await page.getByLabel("Add title").fill(name);
    await instructions().fill(`say: ${name}`);
    await wait(DRAFT_AGE_MS);
    await page.getByRole("button", { name: "Schedule routine" }).click();
    await wait(delay);
    await crashBrowser(pid);
    if ((await findRoutines(name)).length === 0) {
      await openForm();
      expect(await instructions().inputValue(), `round ${round}, ${delay} ms`).toBe(`say: ${name}`);
      await page.getByLabel("Add title").fill(name);
      await page.getByRole("button", { name: "Schedule routine" }).click();
    }
    await expect.poll(() => findRoutines(name)).toMatchObject([{ prompt: `say: ${name}` }]);
    page = await openApp();
  }
});

test(`${KILLS} kills while a message waits for the connection neither lose nor double it`, {
  timeout: KILLS * 120_000,
}, async () => {
  for (let round = 0; round < KILLS; round++) {
    const text = `say: Written offline ${round}`;
    const delay = Math.round(Math.random() ** 2 * 3000);
    const pid = await browserPid();
    await field().fill(text);
    await wait(DRAFT_AGE_MS);
    await app.setFaults({ drop: ["/v1"] });
    await field().press("Enter");
    await wait(delay);
    const reopened = crashBrowser(pid);
    await wait(round % 2 === 0 ? 0 : 10_000); // In odd rounds, the app starts before the platform is available again.
    await app.setFaults({});
    await reopened;
    await expectDelivered(text, `round ${round}, ${delay} ms`);
    await messageText(page, `Written offline ${round}`).waitFor();
    await waitUntilIdle(page);
    expect(await countDeliveries(text)).toBe(1);
  }
});

test("a send id is accepted once, even from two windows at a time", async () => {
  const other = await openApp();
  const message = { text: "say: Only once", threadId: bot.threadId, sendId: "one-id" };
  await Promise.all([page, other].map((window) => callApi(window, "POST", `/api/bots/${bot.id}/messages`, message)));
  await messageText(page, "Only once").first().waitFor();
  await waitUntilIdle(page);
  await other.close();
  expect(await countDeliveries(message.text)).toBe(1);
});

test("a message that another window is still sending is offered for retry only once that window closes", async () => {
  const sender = await openApp();
  await sender.evaluate(() => {
    const original = fetch;
    window.fetch = (address, request) =>
      request?.method === "POST" && String(address).endsWith("/messages")
        ? new Promise(() => {})
        : original(address, request);
  });
  await sendMessage(sender, "say: Slow");
  // Leave only one other window open. If a second one took over the message of the closed window, `page` would show it
  // up to a minute later.
  await page.close();
  page = await openApp();
  expect(await notSent().count()).toBe(0);
  await sender.close();
  await notSent().getByRole("button", { name: "Retry" }).click();
  await messageText(page, "Slow").waitFor();
  await waitUntilIdle(page);
});

test("a message in flight survives a reload with a request that comes before the sign-in is known", async () => {
  await app.setFaults({ delay: { "/v1": 3000 } });
  const text = "say: Early request";
  await field().fill(text);
  await field().press("Enter");
  const isAccepted = () => page.evaluate((sent) => !localStorage["vym-draft-outbox"]?.includes(sent), text);
  await expect.poll(isAccepted).toBe(true);
  const early = await device.newPage();
  await requestEarly(early, "/api/bots");
  await page.close();
  page = early;
  await page.goto(app.address);
  await page.locator(`[data-sidebar-bot-row="${bot.id}"]`).click();
  await app.setFaults({});
  await messageText(page, "Early request").waitFor();
  await waitUntilIdle(page);
  expect(await countDeliveries(text)).toBe(1);
});

test("another window goes on with a message and a round that a closed window had begun", async () => {
  const { bots } = await callApi(page, "GET", "/api/bots");
  const sleeper = bots.find(({ name }) => name !== "Survivor") as Bot;
  const setup = { name: "Pair", memberIds: [bot.id, sleeper.id], setup: {} };
  const { group } = (await callApi(page, "POST", "/api/groups", setup)) as unknown as { group: Group };
  const textsOf = async (path: string, owner: "bot" | "group") => {
    const response = await callApi(page, "GET", path);
    const { messages = [] } = Reflect.get(response, owner) as Pick<Bot, "messages">;
    return messages.flatMap((row) => (row.kind === "text" ? row.text : []));
  };
  await app.setFaults({ wake: 8000, refuse: { "/v1/me/room-runs": 404 } });
  const closing = await openApp();
  await callApi(closing, "POST", `/api/bots/${sleeper.id}/messages`, { text: "say: Handed over", sendId: "handed" });
  await callApi(closing, "POST", `/api/groups/${group.id}/messages`, { text: "say: Both of us", sendId: "both" });
  await closing.close();
  const timeout = { timeout: 60_000 };
  await expect
    .poll(() => textsOf(`/api/bots/${sleeper.id}`, "bot"), timeout)
    .toEqual(["say: Handed over", expect.stringContaining("Hello!"), "Handed over"]);
  await expect
    .poll(() => textsOf(`/api/groups/${group.id}`, "group"), timeout)
    .toEqual(["say: Both of us", "Both of us", "Both of us"]);
  await app.setFaults({});
});

test("a bot that is requested before the first render of a reload in mid-turn stays up to date", async () => {
  await sendMessage(page, "think for 4 seconds\nsay: Thought through");
  await stopButton(page).waitFor();
  await expect.poll(() => countDeliveries("think for 4 seconds\nsay: Thought through")).toBe(1);
  await requestEarly(page, `/api/bots/${bot.id}`);
  await page.reload();
  await field().waitFor();
  const lastMessage = async () => (await callApi(page, "GET", `/api/bots/${bot.id}`)).bot.messages.at(-1);
  await expect.poll(lastMessage).toMatchObject({ text: "Thought through" });
});

describe.skipIf(!canShowWindows)("in the desktop app", () => {
  let window: DesignWindow;
  let desktop: DesktopApp;
  beforeAll(async () => {
    window = await startDesignWindow();
    desktop = window.app;
  });
  afterAll(() => window?.stop());

  /** Kills the shell, which also ends its browser, worker and platform, and restarts the app. */
  async function crashDesktop(): Promise<void> {
    desktop.killShell();
    await desktop.ended;
    desktop = await window.desktop.start();
  }

  test(`${KILLS} kills during a design's edits leave whole boards, with what was saved`, {
    timeout: KILLS * 120_000,
  }, async () => {
    const card = frame("card", placed(100, 100, 200, 120));
    const files = await window.openDesign([{ id: "home", tree: { children: [card] } }]);
    const savedLeft = () => Number.parseInt(String(files.readBoard("home").children?.[0]?.style.left), 10);
    let editor = window.page;
    for (let round = 0; round < KILLS; round++) {
      const place = `round ${round}`;
      await layer(editor, "card").click();
      const before = savedLeft();
      for (let step = 0; step < 5; step++) await editor.keyboard.press("ArrowRight");
      await expect.poll(savedLeft, { message: place }).toBe(before + 5);
      // Reset the crash count. After two crashes soon after opening, the app would not reopen the design.
      await editor.evaluate(() => localStorage.removeItem("orvane.design.crashes.v1"));
      const moving = (async () => {
        for (;;) await editor.keyboard.press("ArrowRight");
      })().catch(() => {}); // The window is killed during the move.
      await wait(Math.random() * 1000);
      await crashDesktop();
      await moving;
      const left = savedLeft();
      expect(left, place).toBeGreaterThanOrEqual(before + 5);
      editor = await desktop.page();
      await layer(editor, "card").click();
      expect(await editor.getByLabel("X", { exact: true }).inputValue(), place).toBe(String(left));
    }
  });

  test(`${KILLS} kills while a bot works in a folder of this computer run no command twice`, {
    timeout: KILLS * 120_000,
  }, async () => {
    const folder = join(window.desktop.home, "shared");
    mkdirSync(folder);
    const log = join(folder, "log.txt");
    writeFileSync(log, "");
    const openChat = async () => {
      page = await desktop.page();
      await page.evaluate(() => localStorage.setItem("orvane.app-mode.v1", "orvane"));
      await page.reload();
      const worker = (await callApi(page, "GET", "/api/bots")).bots[0] as Bot;
      await page.locator(`[data-sidebar-bot-row="${worker.id}"]`).click();
      return worker;
    };
    const isConnected = () =>
      page.evaluate(async () => (await (await fetch("/api/local-computer")).json()).state.connection);
    await openChat();
    await makeBotSay(page, "Ready"); // Creates the thread.
    const worker = await openChat();
    await callApi(page, "POST", "/api/local-computer/connect");
    await expect.poll(isConnected).toBe("connected");
    const sharing = callApi(page, "POST", "/api/local-computer/share-folder", { botId: worker.id, folder });
    await page.getByRole("alertdialog").getByRole("button", { name: "Allow" }).click();
    await pressInDialog(await desktop.dialog(), "Allow");
    expect(await sharing).toMatchObject({ status: 200 });
    const execution = { target: "computer", workingDirectory: folder };
    const changes = { execution, approvalMode: "full" };
    const path = `/api/bots/${worker.id}/tasks/${worker.threadId}`;
    expect(await callApi(page, "PATCH", path, changes)).toMatchObject({ status: 200 });

    for (let round = 0; round < KILLS; round++) {
      const delay = Math.round(Math.random() * 4000);
      const place = `round ${round}, ${delay} ms`;
      const text = `run \`echo ${round} >> log.txt; sleep 1; echo end ${round} >> log.txt\``;
      const composer = page.getByRole("textbox", { name: /^Message / });
      await composer.fill(text);
      await wait(DRAFT_AGE_MS);
      await composer.press("Control+Enter");
      await wait(delay);
      await crashDesktop();
      await openChat();
      const isThere = async () =>
        (await notSent().filter({ hasText: text }).count()) > 0 ||
        (await page.getByRole("log").innerText()).includes(`echo end ${round} >>`) ||
        (await page.getByRole("textbox", { name: /^Message / }).inputValue()) === text;
      await expect.poll(isThere, { message: place }).toBe(true);
      await expect.poll(isConnected, { message: place }).toBe("connected");
      await waitUntilIdle(page);
      await sendMessage(page, `say: After kill ${round}`);
      await messageText(page, `After kill ${round}`).waitFor();
      await waitUntilIdle(page);
      const lines = readFileSync(log, "utf8").split("\n");
      expect(lines.filter((line) => line === `${round}`).length, place).toBeLessThanOrEqual(1);
    }
  });

  test("a browser that hangs after a crash of the shell does not keep the app from starting", async () => {
    const lock = readlinkSync(join(window.desktop.data, "browser", "SingletonLock"));
    const pid = Number(lock.slice(lock.lastIndexOf("-") + 1));
    // Stop it repeatedly, because the system continues the stopped processes of a group whose leader has ended.
    const stopping = setInterval(() => process.kill(pid, "SIGSTOP"), 1);
    desktop.killShell();
    await desktop.ended;
    clearInterval(stopping);
    desktop = await window.desktop.start();
    page = await desktop.page();
    await page.getByRole("button", { name: "Tools" }).waitFor(); // The page needs the browser's databases.
  });

  test.skipIf(!existsSync("/dev/full"))("the app keeps running while the disk with its log file is full", async () => {
    const script = join(window.desktop.home, "start");
    writeFileSync(script, `#!/bin/sh\nexec node scripts/start.mjs "$@" > /dev/full 2>&1\n`, { mode: 0o755 });
    desktop.quit();
    await desktop.ended;
    desktop = await window.desktop.launch(script, ".");
    page = await desktop.page();
    await page.getByRole("button", { name: "Tools" }).waitFor();
    await page.reload(); // Makes the shell write to its log: it logs what the page reports while it loads.
    await page.getByRole("button", { name: "Tools" }).waitFor();
  });
});
