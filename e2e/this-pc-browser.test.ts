import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { getRequestListener } from "@hono/node-server";
import { type LoopbackServer, listenOnLoopback } from "@shared/start/listen";
import { ROUTER_STAND_IN_PATH } from "@shared/this-pc/model-router";
import { pageObservation, parseTarget } from "@shared/this-pc/page-observation";
import { Hono } from "hono";
import { type BrowserContext, chromium, type Dialog, type Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { openModelRouter } from "../platform/model-router/service";
import { findBrowser } from "../scripts/browser.mjs";
import { chromeExtensionFolder, registerChromeNativeHost } from "../shell/this-pc/chrome-native";
import { createBrowserTools } from "../worker/browser/browser-tools";
import { serveTestPages, type TestSite } from "../worker/browser/pages-for-tests";
import { createToolSets } from "../worker/tool-sets";
import { type TestedTools, testTools } from "../worker/tools/context-for-tests";
import { canShowWindows, openDisplay } from "./display";
import { WorkerProcess } from "./worker-process";

let site: TestSite;
let tools: TestedTools;

beforeAll(async () => {
  site = await serveTestPages();
});
afterAll(() => site.stop());

beforeEach(() => {
  tools = testTools();
  tools.use(...createToolSets(tools.context));
});
afterEach(() => tools.stop());

describe("fast mode", () => {
  let router: LoopbackServer;
  beforeAll(async () => {
    const { pages = new Hono() } = openModelRouter();
    router = await listenOnLoopback(0, (server) => server.on("request", getRequestListener(pages.fetch)));
  });
  afterAll(() => router.close());

  const giveKey = (key: string) => {
    const apiUrl = `http://127.0.0.1:${router.port}${ROUTER_STAND_IN_PATH}`;
    tools.context.settings = { ...tools.context.settings, fast: { key, enabled: true, apiUrl } };
  };
  const goal = "Add the blue mug to the cart, then check out and place the order";

  test("does a whole job, asks for what it lacks, and halts before it orders", async () => {
    giveKey("sk-or-0123456789abcdef");
    const first = await tools.call("browser_do", { goal, url: `${site.address}/shop` });
    expect(first).toMatchObject({
      status: "needs_value",
      fields: ["Name", "Street"],
      steps: ['click button "Add to cart" at "Blue mug"', 'click link "Checkout"'],
      pageText: expect.stringContaining("Your cart: Blue mug"),
    });
    const values = { name: "Ada Lovelace", street: "Main Street 1" };
    const second = await tools.call("browser_do", { goal: "Place the order", values });
    expect(second).toMatchObject({ status: "needs_confirmation", control: 'button "Place order"' });
    expect(site.requests.filter((path) => path.startsWith("/ordered"))).toEqual([]);

    const third = await tools.call("browser_do", { goal: "Place the order", values, allowIrreversible: true });
    expect(third).toMatchObject({ status: "done", pageText: "Thank you" });
    expect(site.requests.at(-1)).toBe("/ordered?name=Ada+Lovelace&street=Main+Street+1");
    expect(tools.sent.filter(({ type }) => type === "fast-usage")).toMatchObject([
      { status: "needs_value", steps: 2 },
      { status: "needs_confirmation", steps: 2 },
      { status: "done", steps: 1 },
    ]);
  });

  test("selects the suggestion for an entered value, lists its downloads, and reports a rejected key", async () => {
    giveKey("sk-or-0123456789abcdef");
    const values = { city: "Lisbon", name: "Ada" };
    const job = { goal: "Continue with the trip", values, url: `${site.address}/form` };
    expect(await tools.call("browser_do", job)).toMatchObject({ status: "done" });
    expect(site.requests.at(-1)).toContain("city=Lisbon,+Portugal");

    const download = { goal: "Download the report", url: `${site.address}/links` };
    expect(await tools.call("browser_do", download)).toMatchObject({
      status: "done",
      downloads: [expect.stringContaining("report")],
    });

    giveKey("sk-or-rejected-0123456789");
    expect(await tools.call("browser_do", { ...job, values: {} })).toMatchObject({
      status: "error",
      message: expect.stringContaining("rejected"),
    });
  });
});

describe("the user's own browser", () => {
  const opened: { readonly home: string; readonly browser: BrowserContext }[] = [];
  let theirs: BrowserContext;

  beforeEach(async () => {
    await tools.start();
    theirs = await launchTheirBrowser();
  });
  afterEach(async () => {
    for (const { home, browser } of opened.splice(0)) {
      await browser.close();
      rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    }
  });

  async function launchTheirBrowser(): Promise<BrowserContext> {
    const home = mkdtempSync(join(tmpdir(), "orvane-home-"));
    const appFolder = resolve(import.meta.dirname, "..");
    const dataFolder = tools.context.settings.start?.profileRoot ?? "";
    registerChromeNativeHost({ dataFolder, hostScript: join(appFolder, "dist/chrome-host/main.js"), home });
    const extension = chromeExtensionFolder(appFolder);
    const browser = await chromium.launchPersistentContext(join(home, ".config/chromium"), {
      executablePath: findBrowser() ?? "chromium",
      ignoreDefaultArgs: ["--disable-extensions"],
      args: [`--disable-extensions-except=${extension}`, `--load-extension=${extension}`],
      env: { ...(process.env as Record<string, string>), HOME: home },
    });
    opened.push({ home, browser });
    return browser;
  }

  async function openTab(): Promise<void> {
    const tab = theirs.pages()[0] ?? (await theirs.newPage());
    await tab.goto(`${site.address}/links`);
    await expect.poll(() => tools.sent).toContainEqual({ type: "chrome", connected: true, version: "1.0.0" });
  }

  async function answerQuestion(isAllowed: boolean, place = new URL(site.address).host): Promise<void> {
    const question = await vi.waitFor(() => {
      const request = tools.sent.findLast((message) => message.type === "user-tab-request");
      if (!request) throw new Error("Nobody was asked");
      return request;
    });
    expect(question.place).toBe(place);
    tools.sent.length = 0;
    tools.receive({ type: "userTabDecision", requestId: question.requestId, isAllowed });
  }

  test("a bot can't use this app there, where it could allow what bots ask for", async () => {
    const { settings } = tools.context;
    if (settings.start) tools.context.settings = { ...settings, start: { ...settings.start, webUrl: site.address } };
    await openTab();
    const [taken] = await Promise.all([tools.call("browser_use_chrome"), answerQuestion(true, "a new tab")]);
    expect(taken).toMatchObject({ url: "about:blank" });
    const url = `${site.address.replace("127.0.0.1", "localhost")}/links`;
    await expect(tools.call("browser_open", { url })).rejects.toMatchObject({ code: "NOT_ALLOWED" });
    await theirs.pages().at(-1)?.goto(url);
    for (const [name, args] of Object.entries({ browser_extract: {}, browser_press: { key: "Tab" } })) {
      await expect(tools.call(name, args), name).rejects.toMatchObject({ code: "NOT_ALLOWED" });
    }
    await tools.call("browser_open", { url: url.replace("localhost", "shop.localhost") });
    expect(theirs.pages().map((page) => page.url())).toContain(url);
  });

  test("a permission for one browser does not cover another, which has other sign-ins", async () => {
    await openTab();
    await Promise.all([tools.call("browser_use_chrome"), answerQuestion(true)]);
    await tools.call("browser_use_orvane");
    tools.sent.length = 0;
    const other = await launchTheirBrowser();
    await expect.poll(() => tools.sent.map(({ type }) => type)).toContain("chrome");
    await other.pages()[0]?.goto(`${site.address}/form`);
    const [taken] = await Promise.all([tools.call("browser_use_chrome"), answerQuestion(true)]);
    expect(taken).toMatchObject({ title: "Trip" });
  });

  test("the same tools work in the tab that they hand over, and never close it", async () => {
    await openTab();
    await theirs.addCookies([{ name: "session", value: "theirs", url: site.address }]);
    const parseObservation = (result: unknown) => {
      const page = pageObservation.parse(result);
      const ref = (label: string) =>
        page.targets.flatMap((line) => parseTarget(line) ?? []).find((target) => target.label === label)?.ref;
      return { ...page, ref };
    };
    await Promise.all([
      expect(tools.call("browser_use_chrome")).rejects.toThrow("does not let you"),
      answerQuestion(false),
    ]);
    const [taken] = await Promise.all([tools.call("browser_use_chrome"), answerQuestion(true)]);
    const takeSameTab = tools.call("browser_use_chrome", {}, { thread: "thread-2" });
    await expect(takeSameTab).rejects.toThrow("Another bot works in this tab");
    const links = parseObservation(taken);
    expect(links).toMatchObject({ title: "Links", browser: "the user's own" });
    const { observationId } = links;
    const shop = parseObservation(
      await tools.call("browser_act", { observationId, ref: links.ref("Open the shop"), action: "click" }),
    );
    expect(shop.title).toBe("Shop");
    const form = parseObservation(await tools.call("browser_open", { url: `${site.address}/form`, newTab: true }));
    const fill = { ref: form.ref("City"), action: "fill", text: "Lisbon", pick: true };
    expect(await tools.call("browser_act", { observationId: form.observationId, ...fill })).toMatchObject({
      picked: "Lisbon, Portugal",
    });
    expect(await tools.call("browser_open", { url: `${site.address}/report.csv` })).toMatchObject({
      downloads: ["report.csv is being downloaded"],
    });
    // Playwright receives the new tabs asynchronously.
    await expect
      .poll(() => theirs.pages().map((page) => new URL(page.url()).pathname))
      .toEqual(["/links", "/shop", "/form"]);

    await tools.halt("thread-1");
    await expect(tools.call("browser_observe")).rejects.toThrow("no longer connected");
    await tools.call("browser_use_chrome");

    // Once the user has taken the tab back, the bot must ask again.
    await theirs.pages().at(-1)?.close();
    const observe = () => tools.call("browser_observe").catch((error: Error) => error.message);
    await expect.poll(observe).toContain("no longer connected");
    await Promise.all([tools.call("browser_use_chrome"), answerQuestion(true)]);
    await tools.call("browser_use_orvane");
    expect(theirs.pages()).toHaveLength(2);
    await expect(tools.call("browser_observe")).rejects.toMatchObject({ code: "NO_PAGE" });
  });

  test("while the user works in another tab, a bot sees results of transitions and opens its tabs in the background", async () => {
    await openTab();
    await Promise.all([tools.call("browser_use_chrome"), answerQuestion(true)]);
    const theirPage = await theirs.newPage();
    await theirPage.goto(`${site.address}/list`);
    await theirPage.bringToFront();
    const click = async (url: string, name: string) => {
      const { observationId, targets } = pageObservation.parse(await tools.call("browser_open", { url }));
      const { ref } = targets.flatMap((line) => parseTarget(line) ?? []).find(({ label }) => label === name) ?? {};
      return tools.call("browser_act", { observationId, ref, action: "click" });
    };
    expect(await click(`${site.address}/search`, "Next")).toMatchObject({
      pageText: expect.stringContaining("Lisbon"),
    });
    expect(await click(`${site.address}/links`, "Open the shop")).toMatchObject({ title: "Shop", otherTabs: 1 });
    const downloads = ["report.csv is being downloaded"];
    expect(await click(`${site.address}/links`, "Report")).toMatchObject({ downloads });
    const extension = theirs.serviceWorkers()[0];
    const shown = () => extension?.evaluate(() => chrome.tabs.query({ active: true }));
    expect(await shown()).toMatchObject([{ title: "Tasks" }]);
    const results = await tools.call("browser_open", { url: `${site.address}/fading`, newTab: true });
    expect(results).toMatchObject({ pageText: "Lisbon" });

    // If the user types in another window, that one keeps the focus, and the bot's window shows the new tabs.
    const theirWindow = await extension?.evaluate(
      async () => (await chrome.windows.create({ url: "about:blank" }))?.id,
    );
    const focused = () => extension?.evaluate(() => chrome.windows.getLastFocused());
    await expect.poll(focused).toMatchObject({ id: theirWindow, focused: true });
    await tools.call("browser_open", { url: `${site.address}/search`, newTab: true });
    expect(await shown()).toMatchObject([{ title: "Search" }, { url: "about:blank" }]);
    await click(`${site.address}/search`, "Next");
    expect(await focused()).toMatchObject({ id: theirWindow, focused: true });
  });

  test("a page with unsaved text is not left without a question, and the user may answer it", async () => {
    await openTab();
    const tab = theirs.pages()[0] as Page;
    const questions: Dialog[] = [];
    tab.on("dialog", (dialog) => questions.push(dialog));
    await tab.goto(`${site.address}/questions`);
    await tab.getByText("Nothing yet").click(); // Browsers ask only if the user has used the page.
    await tab.evaluate(() => addEventListener("beforeunload", (event) => event.preventDefault()));
    await Promise.all([tools.call("browser_use_chrome"), answerQuestion(true)]);
    const url = `${site.address}/list`;
    const question = expect.stringContaining("Leave this page?");
    expect(await tools.call("browser_open", { url })).toMatchObject({ question });
    expect(await tools.call("browser_press", { key: "Escape" })).toMatchObject({ title: "Questions" });

    expect(await tools.call("browser_open", { url })).toMatchObject({ question });
    await questions.at(-1)?.accept();
    await expect.poll(() => tools.call("browser_observe")).toMatchObject({ title: "Tasks" });
  });
});

test("the native host obeys no program that listens where the app did before it crashed", async () => {
  const connections: string[] = [];
  const folder = mkdtempSync(join(tmpdir(), "orvane-stranger-"));
  const pipe = join(folder, "chrome.sock");
  const stranger = createServer((socket) => socket.on("data", (data) => connections.push(String(data)))).listen(pipe);
  onTestFinished(() => {
    stranger.close();
    rmSync(folder, { recursive: true });
  });
  const bridge = join(folder, "chrome-bridge.json");
  writeFileSync(bridge, JSON.stringify({ pipe, token: "secret", proof: { port: 1, secret: "secret" } }));
  const host = spawn(process.execPath, [resolve("dist/chrome-host/main.js")], {
    env: { ...process.env, ORVANE_BRIDGE_FILE: bridge },
  });
  await once(host, "exit");
  expect(connections).toEqual([]);
});

describe("the worker process", () => {
  let worker: WorkerProcess;
  beforeEach(() => {
    worker = new WorkerProcess();
  });
  afterEach(() => worker.close());

  const openPage = async (path: string, thread?: string) => {
    const { result } = await worker.call("browser_open", { url: site.address + path }, { thread });
    return pageObservation.parse(result);
  };

  test("a stop ends what the browser does, and the page stays", async () => {
    await worker.start();
    const { observationId, targets } = await openPage("/form");
    const city = targets.flatMap((line) => parseTarget(line) ?? []).find(({ label }) => label === "City");
    // The page has no suggestions for this text.
    const fill = { observationId, ref: city?.ref, action: "fill", text: "Zzzzzzzz", pick: true };
    const call = worker.call("browser_act", fill);
    await worker.waitForMessage("action", ({ phase, method }) => phase === "started" && method === "browser_act");
    worker.send({ type: "halt", reason: "Stopped", thread: worker.thread });
    expect(await call).toMatchObject({ code: "STOPPED" });
    await worker.waitForMessage("halted", ({ scope }) => scope === "thread");
    worker.send({ type: "run", threadId: worker.thread, runId: "run-2" });
    expect((await worker.call("browser_observe", {})).result).toMatchObject({ title: "Trip" });
  });
});

test.runIf(canShowWindows)("saved sign-ins reach the browsers of all threads, until they are forgotten", async () => {
  const display = await openDisplay();
  for (const [name, value] of Object.entries(display.environment)) vi.stubEnv(name, value);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    display.stop();
  });
  const toolSet = createBrowserTools(tools.context);
  tools.use(toolSet);
  const readAccount = async (thread: string) => {
    const page = await tools.call("browser_open", { url: `${site.address}/account` }, { thread });
    return pageObservation.parse(page).pageText;
  };

  expect(await readAccount("early")).toBe("Signed out");
  const launches = vi.spyOn(chromium, "launchPersistentContext");
  tools.receive({ type: "signInOpen", url: `${site.address}/sign-in` });
  tools.receive({ type: "signInOpen" }); // a second click while the window is opening
  await expect.poll(() => tools.sent).toContainEqual({ type: "sign-in-sites", sites: ["127.0.0.1"], open: true });
  expect(launches).toHaveBeenCalledOnce();
  expect(await readAccount("early")).toBe("Signed in");
  // The user closes the last tab. By default, this deletes session cookies, unlike `close`.
  const window: BrowserContext = await launches.mock.results[0]?.value;
  for (const page of window.pages()) await page.close();
  await expect.poll(() => tools.sent.at(-1)).toMatchObject({ open: false });
  expect(await readAccount("late")).toBe("Signed in");

  // The user closes the window of the bot's browser.
  await (await toolSet.browsers.browserOf("early")).context.close();
  expect(await readAccount("early")).toBe("Signed in");

  tools.receive({ type: "signInClear" });
  await expect.poll(() => tools.sent.at(-1)).toMatchObject({ sites: [] });
  expect(await readAccount("early")).toBe("Signed out");
});
