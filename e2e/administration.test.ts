import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

/** The settings sections that only self-hosted or company installations list. The gallery provides their servers. */

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

async function openScreen(query: string, width: number, prepare?: (page: Page) => Promise<unknown>): Promise<Page> {
  const context = await app.browser.newContext({ viewport: { width, height: 900 }, reducedMotion: "reduce" });
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await prepare?.(page);
  await page.goto(`${app.address}/gallery?screen=${query}`);
  return page;
}

const button = (area: Page | Locator, name: string) => area.getByRole("button", { name, exact: true });
const card = (page: Page, title: string) =>
  page.getByRole("main").locator("section", { has: page.getByRole("heading", { name: title, exact: true }) });
const countRequests = (page: Page, line: string) =>
  page.evaluate((text) => window.galleryServer?.requests.filter((request) => request === text).length, line);

const expectFocus = (page: Page, text: string) => expect.poll(() => page.locator(":focus").textContent()).toBe(text);

/** Presses a button with the keyboard, once it is enabled. */
async function pressWithKeyboard(control: Locator): Promise<void> {
  await expect.poll(() => control.isEnabled()).toBe(true);
  await control.press("Enter");
}

/**
 * Stops the page's timers, so that temporary states can be checked on a slow machine too. Buttons can still be pressed
 * with the keyboard, but not clicked, because Playwright's click waits for the next frame.
 */
async function stopTime(page: Page): Promise<void> {
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
}

/** Presses a button with the keyboard and confirms the dialog that it opens. */
async function pressAndConfirm(page: Page, control: Locator, answer: string): Promise<void> {
  await pressWithKeyboard(control);
  await expectFocus(page, "Cancel");
  await page.keyboard.press("Tab");
  await expectFocus(page, answer);
  await page.keyboard.press("Enter");
}

test("the Local VM goes from no container runtime to a desktop for all bots, and then one for each", async () => {
  const page = await openScreen("computers", 390);
  const vm = card(page, "Local VM");
  const setup = card(page, "Setup");
  const waitForAnnouncement = (text: string) =>
    page.locator("[aria-live=polite]", { hasText: text }).waitFor({ state: "attached" });
  await vm.getByText("No container runtime is installed").waitFor();
  await setup.getByText("sudo apt install podman").waitFor();

  await button(page, "Install Podman").click();
  await pressWithKeyboard(button(vm, "Re-check"));
  await setup.getByText("Open and start podman").waitFor();
  await button(page, "Start the engine").click();
  await pressWithKeyboard(button(vm, "Re-check"));
  await pressWithKeyboard(button(setup, "Prepare Cua desktop"));
  await pressWithKeyboard(button(setup, "Create Local VM"));
  await waitForAnnouncement("Local VM updated.");
  await vm.getByRole("link", { name: "Watch screen" }).waitFor();
  await vm.getByText("Ready", { exact: true }).waitFor();

  const safety = card(page, "Safety and storage");
  await pressWithKeyboard(button(safety, "Stop"));
  await waitForAnnouncement("Local VM stopped.");
  await pressWithKeyboard(button(setup, "Start Local VM"));
  await waitForAnnouncement("Local VM updated.");

  await button(page, "Outdate the VM").click();
  await pressAndConfirm(page, button(setup, "Delete and recreate"), "Delete and recreate");
  await vm.getByText("Ready", { exact: true }).waitFor();

  await pressWithKeyboard(button(safety, "Delete VM"));
  await page.getByRole("alertdialog").waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("alertdialog").waitFor({ state: "detached" });
  expect(await countRequests(page, "POST /api/local-computer/remove")).toBe(1); // Sent by "Delete and recreate".
  await pressAndConfirm(page, button(safety, "Delete VM"), "Delete");
  await waitForAnnouncement("Local VM deleted.");

  await pressWithKeyboard(button(card(page, "Isolation"), "Per bot"));
  await vm.getByText("Ready for per-bot desktops").waitFor();
  const desktops = card(page, "Per-bot desktops");
  await desktops.getByText("3/4 created.").waitFor();
  await pressAndConfirm(page, desktops.getByTitle("Delete Scout's Local VM"), "Delete");
  await waitForAnnouncement("Deleted Scout's Local VM.");
  await desktops.getByText("2/4 created.").waitFor();
  await page.evaluate(() => window.galleryServer?.setFaults({ delayMs: 300, only: "PATCH" }));
  await page.getByLabel("Maximum per-bot desktops").selectOption("2");
  await page.getByLabel("Maximum per-bot desktops").selectOption("3"); // While the first choice is being saved.
  await desktops.getByText("2/3 created.").waitFor();
  await expectAccessible(page);

  await page.evaluate(() => window.galleryServer?.setFaults({ refuse: "all", only: "/api/local-computer" }));
  await pressWithKeyboard(button(vm, "Re-check"));
  await vm.getByText("Status unavailable").waitFor();
  await page.getByText("Orvane Zoravar could not inspect the container runtime.").waitFor();
});

test("a cloud computer sleeps at once, and a deleted one stays until the service has removed it", async () => {
  const page = await openScreen("computers", 1100);
  const computers = card(page, "Cloud computers");
  const row = (text: string) => computers.getByRole("listitem").filter({ hasText: text });
  await button(row("Scout"), "Sleep").dblclick();
  await row("Scout").getByText("Sleeping", { exact: true }).waitFor();
  expect(await countRequests(page, "POST /api/computers/boxes/box%2F2/sleep")).toBe(1);
  expect(await button(row("Ledger"), "Delete").isDisabled()).toBe(true);

  await stopTime(page);
  await pressAndConfirm(page, button(row("Orphaned computer"), "Delete"), "Delete");
  await row("Orphaned computer").getByText("Removing", { exact: true }).waitFor();
  await expect
    .poll(async () => {
      await page.clock.runFor(1000);
      return await row("Orphaned computer").count();
    })
    .toBe(0);
  await page.getByText("Orphaned cloud computer deleted.").waitFor({ state: "attached" });
  await row("Scout").getByText("Sleeping", { exact: true }).waitFor();
  await expectFocus(page, "Refresh");

  const servers = card(page, "Self-hosted VPS computers");
  await page.evaluate(() => window.galleryServer?.setFaults({ refuse: "writes" }));
  await pressAndConfirm(page, button(servers, "Remove").last(), "Remove");
  await servers.getByRole("alert").getByText("The scripted server refused this request.").waitFor();
  await page.evaluate(() => window.galleryServer?.setFaults({}));
  await pressAndConfirm(page, button(servers, "Remove").last(), "Remove");
  await servers.getByText("Orphaned VPS computer").waitFor({ state: "detached" });
});

test("a workspace is created, given a user, suspended, resumed and deleted with its data kept", async () => {
  const page = await openScreen("workspaces", 390);
  const main = page.getByRole("main");
  const row = main.getByRole("row", { name: "bakery" });
  const log = main.getByRole("log");
  await pressWithKeyboard(button(main, "New workspace"));
  const name = main.getByLabel("Name", { exact: true });
  await name.fill("Bakery");
  await main.getByLabel("Admin email").fill("ana@example.com");
  await main.getByLabel("Anthropic API key").fill("secret");
  await name.press("Enter");
  // The browser's form validation rejects the capital letter.
  expect(await countRequests(page, "POST /api/fleet/workspaces")).toBe(0);
  await name.fill("acme");
  await name.press("Enter");
  await main.getByRole("alert").getByText("There is already a workspace named acme.").waitFor();
  expect(await main.getByLabel("Anthropic API key").inputValue()).toBe("secret");
  await name.fill("bakery");
  await name.press("Enter");
  await log.getByText("allowed sign-in: ana@example.com").waitFor();
  await main.getByText("https://bakery.bots.example.com/pair?email=ana%40example.com").waitFor();
  await pressWithKeyboard(button(main, "New workspace"));
  expect(await main.getByLabel("Anthropic API key").inputValue()).toBe("");
  await pressWithKeyboard(button(main, "New workspace"));

  await pressWithKeyboard(button(row, "Users"));
  await main.getByLabel("Email or @domain").fill(" @example.com ");
  await main.getByLabel("chat and approvals only").check();
  await pressWithKeyboard(button(main, "Add"));
  await log.getByText("bakery: added @example.com (chat and approvals only)").waitFor();
  await main.getByLabel("Email or @domain").and(page.locator(":focus")).waitFor();
  await pressWithKeyboard(button(row, "Suspend"));
  await log.getByText("stopped service bakery").waitFor();
  await pressWithKeyboard(button(row, "Resume"));
  await row.getByText("Running", { exact: true }).waitFor();

  await pressWithKeyboard(button(row, "Delete"));
  const question = page.getByRole("alertdialog", { name: "Delete bakery?" });
  await question.getByText("This cannot be undone.").waitFor();
  await question.getByLabel("Keep the data folder").check();
  await question.getByText("Its data folder is kept on the server.").waitFor();
  await pressWithKeyboard(button(question, "Delete"));
  await log.getByText("kept the data folder").waitFor();
  await row.getByText("Data retained").waitFor();
  expect(await row.getByRole("button").count()).toBe(0);
  await pressWithKeyboard(button(main, "Upgrade all"));
  await log.getByText("Every running workspace restarted on the new release.").waitFor();
  await expectAccessible(page);
});

test("the connection to an organisation goes from its code to a disconnect", async () => {
  const page = await openScreen("organization", 390);
  const main = page.getByRole("main");
  const signIn = button(main, "Sign in with your organisation");
  await signIn.waitFor();
  await stopTime(page);
  await pressWithKeyboard(signIn);
  await main.getByText("Security details").press("Enter");
  await main.getByText("WDJB-MJHT").waitFor();
  await page.clock.runFor(10_000); // The user completes the sign-in in the browser.
  await main.getByText("Approved models: 2").waitFor();
  await page.clock.resume();
  await button(page, "Require a new sign-in").click();
  await main.getByText("Company access needs a new sign-in.").waitFor();

  await pressWithKeyboard(button(main, "Disconnect…"));
  const question = main.getByRole("group", { name: "Disconnect organization?" });
  await question.waitFor();
  await expectFocus(page, "Keep connection");
  await expectAccessible(page);
  await page.keyboard.press("Enter");
  await expectFocus(page, "Disconnect…");
  await page.keyboard.press("Enter");
  await pressWithKeyboard(button(question, "Disconnect from organization"));
  await signIn.waitFor();
});

test("broken responses show no dead list and no unsafe link", async () => {
  const scripted = await openScreen("workspaces", 1100);
  await scripted.getByRole("table").waitFor();
  const config = await scripted.evaluate(() => window.galleryServer?.state.config);
  const responses: Record<string, unknown> = { "/api/config": config, "/api/bots": { bots: [] } };
  const mockServer = (page: Page) =>
    page.route("**/stage/api/**", (route) => {
      const response = responses[new URL(route.request().url()).pathname.replace("/stage", "")];
      return typeof response === "string"
        ? route.fulfill({ contentType: "text/html", body: response })
        : route.fulfill({ json: response ?? null });
    });

  responses["/api/local-computer"] = { ready: true, container: "running", viewer_url: "javascript:alert(1)" };
  responses["/api/computers/boxes"] = "<!doctype html><title>Sign in</title>";
  const computers = await openScreen("computers&api=/stage", 1100, mockServer);
  await card(computers, "Local VM").getByText("Ready", { exact: true }).waitFor();
  await card(computers, "Cloud computers").getByText("Box is not connected.").first().waitFor();
  await card(computers, "Self-hosted VPS computers").getByText("VPS is not configured.").first().waitFor();
  expect(await computers.getByRole("link", { name: "Watch screen" }).count()).toBe(0);

  responses["/api/fleet"] = {
    domain: "example.com",
    workspaces: [null, { slug: "a/b#c%", host: "javascript:alert(1)", status: "running", live: "active" }],
  };
  const workspaces = await openScreen("workspaces&api=/stage", 1100, mockServer);
  const request = workspaces.waitForRequest("**/api/fleet/workspaces/*/suspend");
  await button(workspaces.getByRole("row", { name: "a/b#c%" }), "Suspend").click();
  expect((await request).url()).toContain("/workspaces/a%2Fb%23c%25/suspend");
  expect(await workspaces.getByRole("main").getByRole("link").count()).toBe(0);
  responses["/api/fleet"] = null;
  await button(workspaces, "Refresh").click();
  await workspaces.getByText("No workspaces on").waitFor();
});
