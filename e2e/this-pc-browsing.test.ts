import { mkdirSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { type BrowserContext, chromium, type Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { findBrowser } from "../scripts/browser.mjs";
import { serveTestPages, type TestSite } from "../worker/browser/pages-for-tests";
import { signInWithCode } from "./app";
import { platformOf } from "./code";
import { callApi, expectReply, makeBotSay, sendMessage, waitUntilIdle } from "./conversation";
import { type Desktop, type DesktopApp, openDesktop, pressInDialog } from "./desktop";
import { canShowWindows } from "./display";

const SERVER = `import { createServer } from "node:http";
const server = createServer((request, response) => response.setHeader("content-type", "text/html").end("<title>Tea shop</title>Open"));
server.listen(0, "127.0.0.1", () => console.log("http://127.0.0.1:" + server.address().port));
`;

describe.skipIf(!canShowWindows)("a bot browses on the user's own computer", () => {
  let site: TestSite;
  let desktop: Desktop;
  let app: DesktopApp;
  let page: Page;
  let theirs: BrowserContext | undefined;

  beforeAll(async () => {
    site = await serveTestPages();
    desktop = await openDesktop();
    const folder = join(desktop.home, "shop");
    mkdirSync(folder);
    writeFileSync(join(folder, "server.mjs"), SERVER);
    app = await desktop.start();
    page = await app.page();
    const { email, outbox } = await platformOf(app);
    await signInWithCode(page, email, outbox);
    await makeBotSay(page, "Ready");
    const [bot] = (await callApi(page, "GET", "/api/bots")).bots;
    expect((await callApi(page, "POST", "/api/local-computer/connect")).status).toBe(200);
    const sharing = callApi(page, "POST", "/api/local-computer/share-folder", { botId: bot?.id, folder });
    await page.getByRole("alertdialog").getByRole("button", { name: "Allow" }).click();
    await pressInDialog(await app.dialog(), "Allow");
    expect(await sharing).toMatchObject({ status: 200 });
    const execution = { target: "computer", workingDirectory: folder };
    const task = { execution, approvalMode: "full" };
    expect(await callApi(page, "PATCH", `/api/bots/${bot?.id}/tasks/${bot?.threadId}`, task)).toMatchObject({
      status: 200,
    });
  });
  afterAll(async () => {
    await theirs?.close();
    await desktop?.stop();
    site?.stop();
  });

  test("it starts a server, opens it and shows a screenshot of it", async () => {
    await expectReply(page, "start `node server.mjs`", "is running");
    await expectReply(page, "show its output", "http://127.0.0.1:");
    const [address] = /http:\/\/127\.0\.0\.1:\d+/.exec((await page.getByRole("log").textContent()) ?? "") ?? [];
    await sendMessage(page, `open \`${address}\` in the browser`);
    // The bot's browser has to start first.
    await page.getByRole("log").getByText("Tea shop").last().waitFor();
    await waitUntilIdle(page);
    await expectReply(page, "take a screenshot", "This is what I see");
    const picture = page.getByRole("log").getByAltText("Screenshot from This PC");
    await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(300);
    await expectReply(page, "stop the process", "is stopped");
  });

  test("it does a job in fast mode, which halts before it orders", async () => {
    await page.evaluate(() => window.vyr?.localComputer?.setFastKey("sk-or-0123456789abcdef"));
    await expectReply(page, `open \`${site.address}/shop\` in the browser`, "“Shop” is open");
    await expectReply(page, "browser job: add the blue mug to the cart, then check out", "ended with done");
    await expectReply(page, 'fill "Name" with "Ada"', "“Checkout” is open");
    await expectReply(page, 'fill "Street" with "Main Street 1"', '"Street" = "Main Street 1"');
    await expectReply(page, "browser job: place the order", "ended with needs_confirmation");
    expect(site.requests.filter((path) => path.startsWith("/ordered"))).toEqual([]);
    await expectReply(page, 'click "Place order"', "“Done” is open");
    expect(site.requests.at(-1)).toBe("/ordered?name=Ada&street=Main+Street+1");
  });

  test("it goes on in the tab that the user is looking at", async () => {
    const extension = resolve("chrome-extension");
    theirs = await chromium.launchPersistentContext(join(desktop.home, ".config/chromium"), {
      executablePath: findBrowser() ?? "chromium",
      ignoreDefaultArgs: ["--disable-extensions"],
      args: [`--disable-extensions-except=${extension}`, `--load-extension=${extension}`],
      env: { ...(process.env as Record<string, string>), HOME: desktop.home },
    });
    const tab = theirs.pages()[0] ?? (await theirs.newPage());
    await tab.goto(`${site.address}/form`);
    const isConnected = () => page.evaluate(async () => (await window.vyr?.localComputer?.status())?.chrome.connected);
    await expect.poll(isConnected).toBe(true);
    const taken = expectReply(page, "use my browser", "“Trip” is open");
    await pressInDialog(await app.dialog(), "Allow");
    await taken;
    await expectReply(page, 'fill "Full name" with "Ada Lovelace"', '"Full name" = "Ada Lovelace"');
    expect(await tab.getByLabel("Full name").inputValue()).toBe("Ada Lovelace");
  });
});
