import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Dialog, Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { LIVE_TOUR } from "../shared/grammar/help";
import type { Bot } from "../src/lib/records/bot";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { computerPanel, computerStatus, openComputerPanel } from "./computer-panel";
import { callApi, putToSleep, sendMessage, setUpBot, waitUntilIdle } from "./conversation";
import { restingBox } from "./resting-box";

let app: RunningApp;
let page: Page;
let bot: Bot;

beforeAll(async () => {
  app = await startApp();
  await app.context.grantPermissions(["clipboard-read", "clipboard-write"]);
  page = await app.signIn();

  await page.setViewportSize({ width: 1600, height: 900 });
  bot = await setUpBot(app, page, "Ada");
});
afterAll(() => app?.stop());

const portal = () => page.getByTestId("live-portal");
const appWindow = (label: string) => portal().getByRole("region", { name: `${label} window` });
const frontWindow = (label: string) => appWindow(label).and(portal().locator("[data-active]"));
const button = (scope: Page | Locator, name: string) => scope.getByRole("button", { name, exact: true });
const replayBadge = () => portal().getByText("Replay · ");

async function runTurn(message: string): Promise<void> {
  const working = portal().getByText("Ada is working").waitFor();
  await sendMessage(page, `think for 3 seconds\n${message}`);
  await working;
  await replayBadge().waitFor({ timeout: 90_000 });
}

async function chooseFromMenu(menu: string, item: string): Promise<void> {
  await portal().locator("[aria-haspopup]").and(button(page, menu)).click();
  await portal().getByRole("menuitem", { name: item, exact: true }).click();
}

async function drag(from: { x: number; y: number }, dx: number, dy: number): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + dx, from.y + dy, { steps: 4 });
  await page.mouse.up();
}

test("Watch shows a thought, types a file while it waits for approval, and ends on the result", async () => {
  await sendMessage(page, "think for 12 seconds\nwrite `plan.md`: # Tea plan");
  await page.getByRole("button", { name: /^Watch/ }).click();
  await portal().getByText("Thinking…").waitFor();
  await appWindow("Code").getByText("# Tea plan").waitFor();
  await appWindow("Code").getByRole("img", { name: "Being written" }).waitFor();
  await portal().getByText("Ada is waiting for your answer").waitFor();
  await page.getByRole("button", { name: "Allow once" }).click();
  await frontWindow("Code").getByText("Tea plan", { exact: true }).waitFor();
  await waitUntilIdle(page);
  await expectAccessible(page);
  await callApi(page, "PATCH", `/api/bots/${bot.id}/tasks/${bot.threadId}`, { approvalMode: "full" });
});

test("the tour opens five windows, which step back, replay, move and come back", async () => {
  await runTurn(LIVE_TOUR);
  await frontWindow("Browser").getByRole("img", { name: "What the bot's browser shows" }).waitFor();
  await expect.poll(() => portal().getByRole("region").count()).toBe(5);
  await appWindow("Apps").getByText("1 item").waitFor();
  await appWindow("File Manager").getByTitle("Double-click to open index.html").waitFor();
  await portal().getByTitle("Documents: 1 file.").waitFor();
  await expectAccessible(page);

  const browser = appWindow("Browser");
  const before = await restingBox(browser);
  await drag({ x: before.x + before.width * 0.24, y: before.y + 8 }, 30, 60);
  await expect
    .poll(() => restingBox(browser))
    .toMatchObject({
      x: expect.closeTo(before.x + 30, 0),
      y: expect.closeTo(before.y + 60, 0),
    });
  await page.reload();
  await openComputerPanel(page, "Live");
  await browser.getByRole("img", { name: "What the bot's browser shows" }).waitFor();
  await expect.poll(async () => (await restingBox(browser)).x).toBeCloseTo(before.x + 30, 0);

  await button(browser, "Minimize").click();
  await button(portal(), "Restore Browser").click();
  await button(portal(), "Live").click();
  await page.keyboard.press("ArrowLeft");
  await frontWindow("Apps").waitFor();
  await page.keyboard.press("ArrowLeft");
  await appWindow("Apps").waitFor({ state: "detached" });
  await chooseFromMenu("Edit", "Copy Last Command");
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toContain("/opt/zendrel/serve.mjs");
  await appWindow("Terminal").getByText("/opt/orvane/serve.mjs").waitFor();
  // Start waiting before the replay, because the replay soon opens the window again.
  const startedAgain = appWindow("Terminal").waitFor({ state: "detached" });
  await button(portal(), "Replay the steps").click();
  await startedAgain;
  await button(portal(), "Replay the steps").waitFor();
  await frontWindow("Browser").waitFor();
});

test("in full screen, pages come from their file or server, and the mascot takes a message", async () => {
  await computerPanel(page)
    .getByRole("button", { name: /full screen/i })
    .click();
  const browser = appWindow("Browser");
  await button(browser, "Address").click();
  await page.keyboard.type("example.com\n");
  await browser.getByRole("alert").waitFor();
  await browser.getByRole("textbox").fill("3000/index.html");
  await page.keyboard.press("Enter");
  const shop = browser.frameLocator("iframe[sandbox]").getByText("Shop");
  // Browsers show a dialog in the app's name, so a page that opens by itself must not be able to open one.
  const dismissDialog = vi.fn((dialog: Dialog) => dialog.dismiss());
  page.on("dialog", dismissDialog);
  await shop.evaluate(() => alert("Your session has expired"));
  page.off("dialog", dismissDialog);
  expect(dismissDialog).not.toHaveBeenCalled();
  await button(browser, "Server").click();
  const livePage = browser.frameLocator('[title="Live page"]').getByText("Shop");
  await livePage.waitFor();
  await button(portal(), "Live").click();
  await livePage.waitFor({ state: "detached" });

  await button(portal(), "Ada: poke or drag").press("Enter");
  await portal().getByRole("textbox", { name: "Message Ada" }).fill('run `ls nowhere`\nsearch the web for "tea"');
  await page.keyboard.press("Enter");
  await frontWindow("Browser").getByText("tea", { exact: true }).first().waitFor();
  const failure = appWindow("Terminal").getByText("exit code 2");
  await expect.poll(() => failure.evaluate((node) => getComputedStyle(node).color)).toBe("rgb(255, 107, 104)");
  await replayBadge().waitFor();

  const dataTransfer = await page.evaluateHandle(() => {
    const transfer = new DataTransfer();
    transfer.items.add(new File(["a,b\n1,2"], "table.csv"));
    return transfer;
  });
  await portal().locator("[data-portal-screen]").dispatchEvent("drop", { dataTransfer });
  await portal().getByTitle("Uploads: 1 file.").dblclick();
  await frontWindow("File Manager").getByTitle("Double-click to open table.csv").press("Enter");
  await frontWindow("Code").getByRole("grid").waitFor();
  const currentStep = () => portal().locator("[aria-current=step]").getAttribute("value");
  const step = await currentStep();
  const sheet = await restingBox(frontWindow("Code"));
  await page.mouse.click(sheet.x + sheet.width - 60, sheet.y + sheet.height - 80); // Outside the cells.
  await page.keyboard.press("ArrowLeft");
  expect(await currentStep()).toBe(step);
  await button(portal(), "Replay the steps").click();
  await appWindow("Code").waitFor({ state: "detached" });
  await button(portal(), "Replay the steps").waitFor();
  await button(portal(), "Go").click();
  await expectAccessible(page);
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");
});

test("a playlist that is named like a video does not make the browser request the addresses in it", async () => {
  const requested: (string | undefined)[] = [];
  const server = createServer(({ url }, response) => {
    requested.push(url);
    response.end();
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  try {
    const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/part.ts`;
    const playlist = `#EXTM3U\\n#EXT-X-TARGETDURATION:9\\n#EXTINF:9,\\n${address}\\n#EXT-X-ENDLIST\\n`;
    await runTurn(`run \`printf '${playlist}' > clip.mp4\`\nshow \`clip.mp4\``);
    await portal().getByText("No preview for this kind of file").waitFor();
    expect(requested).toEqual([]);
  } finally {
    server.close();
  }
});

test("a fetched page shows its targets, and a computer stopped in mid-turn stays asleep", async () => {
  await runTurn("fetch `localhost:3000`");
  await frontWindow("Browser").getByText("On this page").waitFor();

  await sendMessage(page, "write `late.md`: Late\nshow `plan.md`\nrun `sleep 600`");
  await appWindow("Terminal").getByText("sleep 600").waitFor();
  await putToSleep(page, bot);
  await replayBadge().waitFor();
  await chooseFromMenu("Go", "Workspace");
  await appWindow("File Manager").getByText("The computer is asleep").waitFor();
  expect(await computerStatus(page, bot)).toBe("stopped");
});

test("a recorded screen step points at its click, and windows and the mascot follow the pointer", async () => {
  page = await app.open("/gallery?screen=live-desktop");
  await page.setViewportSize({ width: 900, height: 700 });
  const screen = frontWindow("Screen");
  await screen.getByRole("img", { name: "The screen: Notes" }).waitFor();
  const frame = await restingBox(screen);
  const picture = await restingBox(screen.getByRole("img"));
  await expect
    .poll(() => restingBox(screen.locator("[data-pointer]")))
    .toMatchObject({
      x: expect.closeTo(picture.x + picture.width / 2, 0),
      y: expect.closeTo(picture.y + picture.height / 2, 0),
    });
  await expectAccessible(page);

  await drag({ x: frame.x + frame.width - 1, y: frame.y + frame.height / 2 }, -100, 30);
  await expect
    .poll(() => restingBox(screen))
    .toMatchObject({
      width: expect.closeTo(frame.width - 100, 0),
      height: expect.closeTo(frame.height, 0),
    });
  await screen.locator("[data-title-bar]").dblclick();
  await button(screen, "Exit Full Screen").click();
  await button(screen, "Close").click();
  await frontWindow("Terminal").getByText("Monday").waitFor();

  const mascot = button(portal(), "Ada: poke or drag");
  await mascot.click();
  await portal().getByRole("status").filter({ hasText: /./ }).waitFor();
  const { x, y } = await restingBox(mascot);
  const cheered = portal().getByText("Wheee!").waitFor(); // Start waiting now, because the text soon disappears.
  await drag({ x: x + 30, y: y + 30 }, -80, -80);
  await cheered;
});
