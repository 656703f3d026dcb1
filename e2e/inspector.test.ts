import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { runTurn, setUpTrustedBot } from "./bot-turns";
import { sendMessage } from "./conversation";
import { dispatchToStore } from "./page-store";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

test("the inspector shows the events of a running turn, and Escape closes it", async () => {
  const page = await app.signIn();
  const bot = await setUpTrustedBot(app, page, "Ada");
  await runTurn(page, bot, "say: Ready"); // The end of an earlier turn would reload the log.
  await dispatchToStore(page, { type: "toggleInspector", open: true });
  const inspector = page.getByRole("complementary", { name: "Inspector" });
  await inspector.getByRole("tab", { name: "Events" }).click();
  await inspector.getByText("No runtime events").waitFor();

  await sendMessage(page, "run `sleep 600`");
  // The tool's own event is missing if the page has read the tool from the thread's history before.
  for (const line of ["turn started", "reasoning started"]) await inspector.getByText(line).waitFor();
  await inspector.getByRole("tab", { name: "Run log" }).click();
  await inspector.getByText("sleep 600", { exact: true }).waitFor();
  await inspector.getByText("In progress").waitFor();

  await inspector.getByRole("button", { name: "Close the Inspector" }).focus();
  await page.keyboard.press("Escape");
  await inspector.waitFor({ state: "detached" });
  expect(await page.getByRole("button", { name: "Inspector" }).count()).toBe(0);
});

test("the events of a turn are listed once, although the log is loaded again after it", async () => {
  const page = await app.open("/gallery?screen=inspector");
  const inspector = page.getByRole("complementary", { name: "Inspector" });
  await inspector.getByRole("tab", { name: "Events" }).click();
  const turnEnds = inspector.getByRole("button", { name: "turn.completed" });
  await turnEnds.waitFor();
  const countLogRequests = () =>
    page.evaluate(() => window.galleryServer?.requests.filter((line) => line.includes("/events?")).length ?? 0);
  const loadsBefore = await countLogRequests();
  const lines = await inspector.getByRole("button", { name: /^\d\d:/ }).count();

  await page.getByRole("button", { name: "Play a turn" }).click();
  await turnEnds.nth(1).waitFor();
  await expect.poll(countLogRequests, { timeout: 60_000 }).toBeGreaterThan(loadsBefore);
  expect(await inspector.getByRole("button", { name: /^\d\d:/ }).count()).toBe(2 * lines);

  await turnEnds.last().press("Enter");
  await inspector.getByText('"type": "turn.completed"').waitFor();
  await expectAccessible(page);
});
