import { readFileSync } from "node:fs";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { expectAccessible } from "./accessibility";
import { type RunningApp, signInWithCode, startApp } from "./app";
import {
  computerPanel,
  computerStatus,
  openComputerPanel,
  shellScreen,
  typeInShell,
  writeComputerFile,
} from "./computer-panel";
import {
  callApi,
  expectReply,
  makeBotSay,
  messageText,
  scrollUp,
  sendMessage,
  setUpBot,
  waitUntilIdle,
} from "./conversation";
import { openDesktop } from "./desktop";
import { canShowWindows } from "./display";
import { restingBox } from "./resting-box";

/** The source of a server whose page shows the messages of its WebSocket, like a live-reload client. */
const LIVE_SERVER = `
const page = '<h1>Waiting</h1><script>new WebSocket("ws://" + location.host).onmessage = ({ data }) => document.querySelector("h1").textContent = data</script>';
require("http").createServer((_, response) => response.setHeader("content-type", "text/html").end(page))
  .on("upgrade", ({ headers }, socket) => {
    const key = headers["sec-websocket-key"] + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    const accept = require("crypto").createHash("sha1").update(key).digest("base64");
    socket.on("error", () => {});
    socket.write("HTTP/1.1 101 OK\\r\\nupgrade: websocket\\r\\nconnection: upgrade\\r\\nsec-websocket-accept: " + accept + "\\r\\n\\r\\n");
    socket.write(Buffer.from([0x81, 8, ...Buffer.from("Reloaded")]));
  })
  .listen(Number(process.argv[2]), () => console.log("Listening"));
`;

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  await app.context.grantPermissions(["clipboard-read", "clipboard-write"]);
  page = await app.signIn();
  await page.setViewportSize({ width: 1280, height: 800 });
});
afterAll(() => app?.stop());

const button = (scope: Page | Locator, name: string) => scope.getByRole("button", { name, exact: true });
const panelEntry = (name: string) => computerPanel(page).getByRole("button", { name });
const waitForText = (text: string) => computerPanel(page).getByText(text, { exact: true }).waitFor();

async function setUpBotWithPanel(name: string): Promise<{ bot: Bot; panel: Locator }> {
  if (await computerPanel(page).isVisible()) await button(computerPanel(page), "Close").click();
  const bot = await setUpBot(app, page, name);
  await callApi(page, "PATCH", `/api/bots/${bot.id}/tasks/${bot.threadId}`, { approvalMode: "full" });
  const panel = await openComputerPanel(page);
  await waitForText("Running");
  return { bot, panel };
}

async function runInThread(command: string): Promise<void> {
  await sendMessage(page, `run \`${command}\``);
  await waitUntilIdle(page);
}

test("files are dropped, downloaded, copied and asked about, and follow the bot's changes", async () => {
  const { bot, panel } = await setUpBotWithPanel("Ada");
  const name = `it's "50%" #1 🙂.bin`;
  const bytes = Array.from({ length: 256 }, (_, byte) => byte);
  const dataTransfer = await page.evaluateHandle(
    ({ name, bytes }) => {
      const transfer = new DataTransfer();
      transfer.items.add(new File([new Uint8Array(bytes)], name));
      return transfer;
    },
    { name, bytes },
  );
  await panel.getByRole("searchbox").dispatchEvent("dragenter", { dataTransfer });
  await panel.getByText("Drop to upload to Workspace").dispatchEvent("drop", { dataTransfer });
  await waitForText(`Uploaded ${name}`);
  await panelEntry(name).click();
  await panel.getByText("No preview for this file type").waitFor();
  const downloading = page.waitForEvent("download");
  await button(panel, "Download").first().click();
  expect([...readFileSync(await (await downloading).path())]).toEqual(bytes);
  await page.keyboard.press("Escape");
  await panel.getByRole("searchbox").dispatchEvent("drop", { dataTransfer });
  await page
    .getByRole("alertdialog", { name: `Replace ${name}?` })
    .getByRole("button", { name: "Cancel" })
    .click();

  await runInThread("mkdir notes && echo first > notes/plan.txt");
  await panelEntry("notes Folder").waitFor();
  await expectAccessible(page);
  await panelEntry("notes Folder").press("Enter");
  await panelEntry("plan.txt").press("Enter");
  await waitForText("first");
  await runInThread("echo second > notes/plan.txt");
  await waitForText("second");
  await expectAccessible(page);
  const copied = button(panel, "Copied").waitFor(); // Start waiting now, because the text soon disappears.
  await button(panel, "Copy").click();
  await copied;
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe("second\n");
  await button(panel, "Ask about it").click();
  await messageText(page, "Take a look at /workspace/notes/plan.txt and tell me what's in it.").waitFor();
  const messageBox = page.getByRole("textbox", { name: "Message Ada" });
  await expect.poll(() => messageBox.evaluate((field) => field === document.activeElement)).toBe(true);
  await button(panel, "Ask about it").press("Escape");
  await page.keyboard.press("Backspace");
  await panelEntry("notes Folder").waitFor();

  const probe = "try { parent.localStorage.length; document.write('Reached') } catch { document.write('Blocked') }";
  const item = `<a href="probe.html?id=3">Item</a><script>document.write(location.search)</script>`;
  await writeComputerFile(page, bot, "probe.html", `<script src="probe.js"></script><script>${probe}</script>${item}`);
  await writeComputerFile(page, bot, "probe.js", "document.write('With its files. ')");
  await writeComputerFile(page, bot, "damaged.png", Buffer.from([0, 1, 2]));
  await writeComputerFile(page, bot, "my plan.svg", '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="6"/>');
  const report = "![The plan](my%20plan.svg) ![Lost](lost.png) http://localhost:3000/a";
  await writeComputerFile(page, bot, "report.md", report);
  await button(panel, "Refresh workspace").click();
  await panelEntry("probe.html").click();
  await panel.frameLocator("iframe").getByText("With its files. Blocked").waitFor();
  await runInThread(`echo "document.write('With new files. ')" > probe.js`);
  await panel.frameLocator("iframe").getByText("With new files. Blocked").waitFor();
  await panel.frameLocator("iframe").getByText("Item").click();
  await panel.frameLocator("iframe").getByText("?id=3").waitFor();
  await button(panel, "Back to folder").click();
  await panelEntry("damaged.png").click();
  await panel.getByText("It may be damaged").waitFor();
  await button(panel, "Back to folder").click();
  await panelEntry("report.md").click();
  const plan = panel.getByRole("img", { name: "The plan" });
  await plan.waitFor();
  await waitForText("Lost");
  await runInThread("sed -i s/9/33/ 'my plan.svg'");
  await expect.poll(() => plan.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(33);
  const link = panel.getByRole("link", { name: "http://localhost:3000/a" });
  const [served] = await Promise.all([app.context.waitForEvent("page"), link.click()]);
  await served.waitForURL(/^http:\/\/p3000-/);
  await served.close();
});

test("a folder of 5,000 files renders only the rows in sight and can be searched", async () => {
  const { panel } = await setUpBotWithPanel("Ben");
  await runInThread("mkdir charts; touch charts/pie.svg $(seq -f file-%04g.txt 5000)");
  await panelEntry("file-0001.txt").waitFor();
  expect(await panelEntry("file-").count()).toBeLessThan(100);
  await panel.getByRole("searchbox").fill("FILE-4999");
  await panelEntry("file-4999.txt").waitFor();
  await panel.getByRole("searchbox").fill("pie");
  await waitForText("Folders inside this one are not searched.");
});

test("a stop holds, in mid-turn and from the sidebar, and Wake brings the files back", async () => {
  const { bot, panel } = await setUpBotWithPanel("Cleo");
  await sendMessage(page, "run `touch kept.txt; sleep 600`");
  await panelEntry("kept.txt").waitFor();
  const indicator = page.getByRole("img", { name: /computers? running/ });
  const runningCount = async () => Number((await indicator.allTextContents())[0] ?? 0);
  const { bots } = await callApi(page, "GET", "/api/bots");
  const statuses = await Promise.all(bots.filter(({ threadId }) => threadId).map((each) => computerStatus(page, each)));
  const count = statuses.filter((status) => status === "running").length;
  await expect.poll(runningCount).toBe(count);
  // Stopping causes two reads of the status: by the reconnecting stream and by the poll. Nothing may wake the computer
  // after them.
  const readsStopped = (path: string) =>
    page.waitForResponse(
      async (response) => response.url().endsWith(path) && /"stopped"/.test(await response.text().catch(() => "")),
    );
  const looks = Promise.all([`/sessions/${bot.threadId}`, `/${bot.id}/sessions`].map(readsStopped));
  await button(panel, "Stop").click();
  await waitForText("Asleep");
  await waitUntilIdle(page);
  await expect.poll(runningCount).toBe(count - 1);
  await messageText(page, "I am Cleo").waitFor();
  await page.getByRole("log").getByText("Running a command").waitFor({ state: "detached" });
  await looks;
  expect(await computerStatus(page, bot)).toBe("stopped");
  await expectAccessible(page);

  await button(panel, "Wake").click();
  await panelEntry("kept.txt").waitFor();
  await expect.poll(runningCount).toBe(count);
  await button(panel, "Close").click();
  await page.getByRole("button", { name: /computers? running/ }).click();
  await expectAccessible(page);
  await button(page, "Stop Cleo's computer").click();
  await button(page, "Stop Cleo's computer").waitFor({ state: "detached" });
  await expect.poll(() => computerStatus(page, bot)).toBe("stopped");
  await makeBotSay(page, "Awake again");
});

test("chat rows leave a stopped computer alone, and load their files once it runs", async () => {
  const { bot } = await setUpBotWithPanel("Gus");
  await writeComputerFile(page, bot, "dot.svg", '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>');
  // The picture must not be in the last reply. A reload first shows that reply as it was cached while streaming. If it
  // is still short then, the picture is in view and loads before the computer is stopped.
  await expectReply(page, `say: ![dot](/workspace/dot.svg)${"\n\nFiller".repeat(80)}`, "Filler");
  await makeBotSay(page, "End");
  const picture = page.getByRole("log").locator("img[src^='data:image/svg']").first();
  const retry = page
    .getByRole("log")
    .getByRole("button", { name: /^Retry/ })
    .first();

  for (const wake of [button(computerPanel(page), "Wake"), retry]) {
    await page.reload(); // Clears the image cache.
    await messageText(page, "End").waitFor();
    await openComputerPanel(page);
    await waitForText("Running");
    await button(computerPanel(page), "Stop").click();
    await waitForText("Asleep");
    await scrollUp(page);
    await messageText(page, "Filler").first().click();
    await retry.waitFor();
    expect(await computerStatus(page, bot)).toBe("stopped");
    await wake.click();
    await picture.waitFor();
  }
});

test("shells follow a resize, survive leaving the thread, end with their tab and reconnect after a restart", async () => {
  const other = await setUpBot(app, page, "Dan");
  const { bot, panel } = await setUpBotWithPanel("Dora");
  await openComputerPanel(page, "Terminal");
  const screen = () => shellScreen(page).textContent();
  await typeInShell(
    page,
    "echo $$ > first.pid; while sleep 0.2; do printf '\\rwide: %s ' $(( $(tput cols) > 80 )); done",
  );
  await expect.poll(screen).toContain("wide: 0");
  await button(panel, "Full screen").click();
  await expect.poll(screen).toContain("wide: 1");

  await page.keyboard.press("Control+Shift+T");
  await typeInShell(page, "stty -icanon -iexten; echo ready$?; cat -v");
  await expect.poll(screen).toContain("ready0");
  for (const key of ["Control+k", "Control+w", "Escape"]) await page.keyboard.press(key);
  await page.evaluate(() => navigator.clipboard.writeText("pasted"));
  await page.keyboard.press("Control+v");
  await expect.poll(screen).toMatch(/\^K.*\^W.*\^\[.*pasted/);
  await page.keyboard.press("Control+c");
  await expectAccessible(page);
  // Contrast themes remove shadows and backgrounds, of which the terminal's cursor and selection consist.
  await page.emulateMedia({ forcedColors: "active" });
  const styleOf = (selector: string, name: "boxShadow" | "backgroundColor") =>
    page
      .locator(selector)
      .last()
      .evaluate((element, name) => getComputedStyle(element)[name], name);
  await expect.poll(() => styleOf(".xterm-cursor", "boxShadow")).not.toBe("none");
  await shellScreen(page).getByText("ready0").last().dblclick({ force: true }); // a layer above the text handles the mouse
  const ground = await styleOf("body", "backgroundColor");
  await expect.poll(() => styleOf(".xterm-decoration-top", "backgroundColor")).not.toBe(ground);
  await page.emulateMedia({ forcedColors: null });
  await page.keyboard.press("Control+Shift+F6");
  await page.keyboard.press("Escape");
  await button(panel, "Full screen").waitFor();

  await page.locator(`[data-sidebar-bot-row="${other.id}"]`).click();
  await button(panel, "Close").click();
  await page.locator(`[data-sidebar-bot-row="${bot.id}"]`).click();
  await openComputerPanel(page, "Computer");
  await openComputerPanel(page, "Terminal");
  await typeInShell(page, "clear; kill -0 $(cat first.pid); echo running$?");
  await expect.poll(screen).toContain("running0");
  await page.keyboard.press("Control+Tab");
  await page.keyboard.press("Control+Shift+W");
  await typeInShell(page, "while kill -0 $(cat first.pid); do sleep 0.1; done; clear; echo alone$?");
  await expect.poll(screen).toContain("alone0");

  await openComputerPanel(page, "Computer");
  await button(panel, "Restart").click();
  await openComputerPanel(page, "Terminal");
  await button(panel, "Reconnect").click();
  await typeInShell(page, "echo back$?");
  await expect.poll(screen).toContain("back0");
});

test("a panel opened by keyboard has the focus, keeps its width and tab, and fills a window that becomes narrow", async () => {
  const { panel } = await setUpBotWithPanel("Emil");
  await button(panel, "Close").click();
  await button(page, "Bot's computer").press("Enter");
  await button(panel, "Close").press("Enter");
  await panel.waitFor({ state: "detached" });
  await page.keyboard.press("Enter");
  await expect.poll(() => panel.evaluate((element) => element === document.activeElement)).toBe(true);
  const handle = panel.getByRole("separator", { name: "Resize panel" });
  await handle.press("ArrowLeft");
  await handle.hover();
  await page.mouse.down();
  const { x } = await restingBox(handle);
  await page.mouse.move(x + 3 - 60, 300);
  await page.mouse.up();
  await openComputerPanel(page, "Terminal");
  await page.reload();
  await button(page, "Bot's computer").click();
  await shellScreen(page).waitFor();
  await expect.poll(async () => (await panel.boundingBox())?.width).toBe(500);

  const wide = page.viewportSize() ?? { width: 1280, height: 820 };
  await page.setViewportSize({ width: 390, height: 844 });
  await expect.poll(() => panel.boundingBox()).toMatchObject({ x: 0, width: 390 });
  expect(await page.locator("[data-sidebar]").isVisible()).toBe(false);
  await page.setViewportSize(wide);
});

test("on a phone, a served page appears as a chip in the Browser tab, and WebSockets reach the server", async () => {
  const { bot, panel } = await setUpBotWithPanel("Finn");
  await writeComputerFile(page, bot, "site/index.html", "<h1>Served</h1>");
  await writeComputerFile(page, bot, "live.cjs", LIVE_SERVER);
  await sendMessage(page, "serve `site` on port 3100");
  await openComputerPanel(page, "Terminal");
  await typeInShell(page, "node live.cjs 4100");
  await shellScreen(page).getByText("Listening").waitFor();
  await page.evaluate(() =>
    window.dispatchEvent(new CustomEvent("orvane:panel-view", { detail: { view: "browser" } })),
  );
  await panel.frameLocator("iframe").getByText("Served").waitFor();
  expect(await panel.getByRole("alert").allInnerTexts()).toEqual([]);
  const address = panel.getByRole("textbox", { name: "Address on the bot's computer" });
  await address.fill("example.com:80");
  await address.press("Enter");
  await panel.getByRole("alert").getByText("Enter a port like 3000").waitFor();
  await address.fill("4100");
  await address.press("Enter");
  await panel.frameLocator("iframe").getByText("Reloaded").waitFor();

  await page.setViewportSize({ width: 390, height: 800 });
  await button(panel, "localhost:3100/index.html").click();
  await panel.frameLocator("iframe").getByText("Served").waitFor();
  await expectAccessible(page);
  await button(panel, "Close").click();
  await messageText(page, "I am Finn").waitFor();
});

test.skipIf(!canShowWindows)("in the window, a shell works and a frame's socket signs in by cookie", async () => {
  const desktop = await openDesktop();
  onTestFinished(desktop.stop);
  const started = await desktop.start();
  const window = await started.page();
  const [, email = "", outbox = ""] = /sign in as (\S+), mail: (\S+)\)/.exec(started.output()) ?? [];
  await signInWithCode(window, email, outbox);
  await makeBotSay(window, "Hello");
  const [bot] = (await callApi(window, "GET", "/api/bots")).bots.filter(({ threadId }) => threadId);
  if (!bot) throw new Error("No bot has a thread");
  await writeComputerFile(window, bot, "live.cjs", LIVE_SERVER);
  await openComputerPanel(window, "Terminal");
  // Where computers cannot be isolated, they share their ports, and the server of the test above still runs.
  await typeInShell(window, "node live.cjs 4200");
  await shellScreen(window).getByText("Listening").waitFor();

  // Previews of a hosted platform open WebSockets under /v1/p/, which can only be authenticated by the cookie.
  await callApi(window, "POST", "/api/preview/auth");
  const previewUrl = await window.evaluate(async ({ id, threadId }) => {
    const runtime = await globalThis.window.orvaneSdk?.session(id, threadId).ensureReady();
    return runtime?.runtimeUrl.replace(/8000$/, "4200/") ?? "";
  }, bot);
  await window.evaluate(
    (src) => document.body.append(Object.assign(document.createElement("iframe"), { src })),
    previewUrl,
  );
  const received = await window
    .frameLocator("body > iframe")
    .getByRole("heading", { name: "Reloaded" })
    .evaluate(
      (_, url) =>
        new Promise((resolve) => {
          const socket = new WebSocket(url);
          socket.onmessage = ({ data }) => resolve(data);
          socket.onerror = () => resolve("Refused");
        }),
      previewUrl.replace(/^http/, "ws"),
    );
  expect(received).toBe("Reloaded");

  // The browser blocks third-party cookies of all hosts except the platform's.
  const foreignCookies = await window
    .frameLocator("body > iframe")
    .getByRole("heading")
    .evaluate(() => {
      // biome-ignore lint/suspicious/noDocumentCookie: this is how a framed page would track the user
      document.cookie = "tracker=1; SameSite=None; Secure";
      return document.cookie;
    });
  expect(foreignCookies).toBe("");
});
