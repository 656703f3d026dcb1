import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { callApi, stopButton } from "./conversation";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await field().waitFor();
});
afterAll(() => app?.stop());

const field = () => page.getByRole("textbox", { name: /^Message / });
const waitForBot = (name: string) => page.getByRole("textbox", { name: `Message ${name}` }).waitFor();
const result = (text: string) => page.getByRole("option", { name: text });

async function searchFor(words: string): Promise<void> {
  await page.keyboard.press("Control+k");
  await page.getByRole("combobox").fill(words);
}

/** Returns an exact text in the open thread. */
const messageWithText = (text: string) => page.getByRole("log").getByText(text, { exact: true });

test("back and forward navigate conversations, skip archived bots and preserve drafts", async () => {
  const { bot } = await callApi(page, "POST", "/api/bots", { name: "Ada" });
  await searchFor("jun");
  await page.keyboard.press("Enter");
  await waitForBot("Juno");
  await page.reload();
  await waitForBot("Juno");
  await field().fill("half a thought");
  // Directly after a reload, the list may be an older one without the bot.
  await page.locator("[data-sidebar-bot-row]").first().filter({ hasText: "Ada" }).waitFor();
  await page.keyboard.press("Control+1");
  await waitForBot("Ada");
  await searchFor("MIL");
  await page.keyboard.press("Enter");
  await waitForBot("Milo");
  await page.keyboard.press("Alt+ArrowLeft");
  await waitForBot("Ada");
  await page.getByRole("button", { name: "Forward" }).click();
  await waitForBot("Milo");
  await callApi(page, "PATCH", `/api/bots/${bot.id}`, { hidden: true });
  await page.getByRole("button", { name: "Actions for Ada" }).waitFor({ state: "detached" });
  await page.keyboard.press("Alt+ArrowLeft");
  await waitForBot("Juno");
  expect(await field().inputValue()).toBe("half a thought");
  await page.keyboard.press("Alt+ArrowLeft"); // This is the start of the history, so the key must not leave the app.
  expect(await page.getByRole("button", { name: "Back" }).isDisabled()).toBe(true);
  await page.keyboard.press("Alt+ArrowRight");
  await waitForBot("Milo");
});

test("a quick ask that the page had not sent yet is offered for retry after a reload", async () => {
  await app.setFaults({ delay: { "/v1": 15_000 } });
  await page.keyboard.press("Control+Alt+Space");
  await page.keyboard.type("@milo say: Slow line");
  await page.getByText("Enter sends to").waitFor();
  await page.keyboard.press("Enter");
  await waitForBot("Milo");
  await page.reload();
  await app.setFaults({});
  const notSent = page.getByRole("status").filter({ hasText: "Not sent" });
  await notSent.getByText("say: Slow line").waitFor();
  await notSent.getByRole("button", { name: "Dismiss" }).click();
});

test("a quick ask with a mention is sent to that bot once", async () => {
  await page.keyboard.press("Control+Alt+Space");
  await page.keyboard.type("@jun say: Tea at four");
  await page.getByText("Enter sends to").waitFor();
  await expectAccessible(page);
  await page.keyboard.press("Enter");
  await page.keyboard.press("Enter");
  await waitForBot("Juno");
  await messageWithText("Tea at four").waitFor();
  expect(await messageWithText("say: Tea at four").count()).toBe(1);
});

test("a search result opens its message, in another thread and on another branch", async () => {
  await stopButton(page).waitFor({ state: "detached" });
  await field().fill("");
  await field().press("ArrowUp");
  await page.getByRole("textbox", { name: "Edit message" }).fill("say: Coffee at five");
  await page.keyboard.press("Enter");
  await messageWithText("Coffee at five").waitFor();
  await stopButton(page).waitFor({ state: "detached" }); // When a turn ends, the app shows its branch.
  await callApi(page, "POST", "/api/bots", { name: "Ada" });
  await page.getByRole("complementary").getByText("Ada", { exact: true }).waitFor();
  await page.keyboard.press("Control+1");
  await waitForBot("Ada");

  await searchFor("tea at four");
  await result("Tea at four").last().waitFor();
  await expectAccessible(page);
  // The highlight is brief, so watch for it inside the page.
  const highlighted = page.waitForFunction(() =>
    document
      .getAnimations()
      .some(
        ({ effect }) =>
          effect instanceof KeyframeEffect &&
          effect.target?.closest("[data-mid]")?.textContent?.includes("Tea at four"),
      ),
  );
  await result("Tea at four").last().click();
  await highlighted;
  await waitForBot("Juno");
  await messageWithText("Tea at four").waitFor();
});

test("a deep link opens its thread, also at start-up, and an invalid one shows an error", async () => {
  const { bots } = await callApi(page, "GET", "/api/bots");
  const { id, threadId } = bots.find(({ name }) => name === "Juno") ?? {};
  const linked = await app.context.newPage();
  await linked.addInitScript((link) => {
    window.vyr = {
      platform: "linux",
      onDeepLink(open) {
        open(link);
        addEventListener("link", (event) => event instanceof CustomEvent && open(event.detail));
        return () => {};
      },
    };
  }, `orvanebot://thread/${threadId}`);
  await linked.goto(app.address);
  await linked.getByRole("log").getByText("Coffee at five", { exact: true }).waitFor();
  for (const [link, words] of [
    ["thread/gone", "That thread is no longer here."],
    [`new-thread?bot=${id}&folder=%2Ftmp`, "This PC threads need Orvane Zoravar"],
    [`new-thread?bot=${crypto.randomUUID()}&folder=%2Ftmp`, "this account can't see"],
  ] as const) {
    await linked.evaluate((detail) => dispatchEvent(new CustomEvent("link", { detail })), `orvanebot://${link}`);
    await linked.getByText(words).waitFor();
  }
});

test("a menu that can't load while offline opens later, instead of taking the screen down", async () => {
  await page.context().setOffline(true);
  await page.getByRole("button", { name: "Export conversation" }).click();
  await page.getByText("This part of Orvane could not be loaded.").waitFor();
  expect(await field().isVisible()).toBe(true);
  await page.context().setOffline(false);
  await page.getByRole("menu", { name: "Export options" }).waitFor();
  await page.keyboard.press("Escape");
});

test("after an update, a page of the older build offers a reload, which keeps the draft", async () => {
  // Delete this chunk before the reload, because the page loads it in the background a second later.
  await page.route("**/assets/later-groups-*", (route) => route.fulfill({ status: 404 }));
  await page.route(
    ({ pathname }) => pathname === "/",
    (route) => (route.request().resourceType() === "fetch" ? route.fulfill({ body: "" }) : route.fallback()),
  );
  await page.reload(); // Discards the chunks that earlier tests have loaded.
  await field().fill("half a thought");
  const chooser = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Attach a file" }).click();
  await (await chooser).setFiles({ name: "a.txt", mimeType: "text/plain", buffer: Buffer.from("a") });
  await page.getByText("a.txt: This part of Orvane could not be loaded.").waitFor();
  await page.getByText("Orvane was updated.").waitFor();
  await page.unrouteAll();
  await page.getByRole("button", { name: "Reload" }).click();
  await expect.poll(() => field().inputValue()).toBe("half a thought");
});
