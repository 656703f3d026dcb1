import type { Request } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { accountButton, enterCode, type RunningApp, signInWithCode, signOut, skipWelcome, startApp } from "./app";
import { setUpBot } from "./conversation";
import { signInInvited } from "./invited-person";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

test("a new user creates an account on the web and signs in with a password", async () => {
  const page = await app.open();
  await skipWelcome(page);
  await page.getByLabel("Email").fill("ada@example.com");
  await page.getByRole("button", { name: "Send code" }).click();
  const error = page.getByText("No Orvane account for ada@example.com");
  await error.waitFor();
  expect(await error.textContent()).toContain(`Sign up at ${app.platform} first.`);
  await expectAccessible(page);

  const [site] = await Promise.all([
    app.context.waitForEvent("page"),
    page.getByRole("button", { name: "Sign up on the web" }).click(),
  ]);
  await site.getByLabel("Email").fill("ada@example.com");
  await site.getByRole("button", { name: "Continue" }).click();
  await site.getByText("A code is on its way to ada@example.com").waitFor();
  await site.getByLabel("Code from the email").fill((await app.readMails())[0]?.code ?? "");
  await site.getByLabel("Password").fill("a good long password");
  await site.getByRole("button", { name: "Create account" }).click();
  await site.getByText("Your account is ready").waitFor();

  await page.getByRole("button", { name: "Sign in with a password instead" }).click();
  await page.getByLabel("Password").fill("a wrong password");
  await page.getByRole("button", { name: "Sign in", exact: true }).click();
  await page.getByText("That email and password did not match an account").waitFor();
  await expectAccessible(page);
  await page.getByLabel("Password").fill("a good long password");
  await page.getByRole("button", { name: "Sign in", exact: true }).click();
  await accountButton(page, "ada@example.com").waitFor();

  await signOut(page, "ada@example.com");
  await page.getByRole("button", { name: "Send code" }).waitFor();
  await page.close();
});

test("an email code works once, and the session survives a full restart", async () => {
  const page = await app.signIn();
  await accountButton(page, app.email).waitFor();
  const [mail] = await app.readMails();

  const stranger = await (await app.browser.newContext()).newPage();
  await stranger.goto(app.address);
  await stranger.getByLabel("Email").fill(app.email);
  await stranger.getByRole("button", { name: "Send code" }).click();
  await stranger.getByLabel("Code from the email").waitFor();
  await stranger.reload(); // as phones do while the user reads the email
  await stranger.getByLabel("Code from the email").fill(mail?.code ?? "");
  await stranger.getByRole("button", { name: "Sign in", exact: true }).click();
  await stranger.getByText("That code is wrong, used or expired").waitFor();
  expect(await stranger.getByLabel("Email", { exact: true }).inputValue()).toBe(app.email);

  const requests: string[] = [];
  page.on("request", (request) => requests.push(request.url()));
  await app.restart();
  await page.reload();
  await accountButton(page, app.email).waitFor();
  expect(requests.filter((address) => new URL(address).pathname.startsWith("/api/"))).toEqual([]);

  const secondTab = await app.open();
  await signOut(secondTab, app.email);
  await page.getByRole("button", { name: "Send code" }).waitFor();
  await secondTab.close();
  await page.close();
});

test("an unsent message stays with its account when a colleague signs in on the same browser", async () => {
  const context = await app.browser.newContext();
  const page = await app.signIn(context);
  const field = page.getByRole("textbox", { name: "Message Maple" });
  await setUpBot(app, page, "Maple");
  const colleague = await signInInvited(app, page, "ben@example.com");
  await colleague.context().close();
  await field.fill("Not sent yet");

  await signOut(page, app.email);
  await signInWithCode(page, "ben@example.com", app.outbox);
  await page.locator("[data-sidebar-bot-row]").filter({ hasText: "Maple" }).click();
  expect(await field.inputValue()).toBe("");

  await signOut(page, "ben@example.com");
  await signInWithCode(page, app.email, app.outbox);
  await page.locator("[data-sidebar-bot-row]").filter({ hasText: "Maple" }).click();
  await expect.poll(() => field.inputValue()).toBe("Not sent yet");
  await context.close();
});

test("tabs that load together with an expired session all stay signed in", async () => {
  const context = await app.browser.newContext(); // A fake clock affects the whole context.
  await (await app.signIn(context)).close();
  const tabs = await Promise.all([context.newPage(), context.newPage(), context.newPage()]);
  for (const tab of tabs) await tab.clock.install({ time: Date.now() + 2 * 3600_000 });
  await Promise.all(tabs.map((tab) => tab.goto(app.address)));
  for (const tab of tabs) await accountButton(tab, app.email).waitFor();
  await signOut(tabs[0], app.email);
  for (const tab of tabs) await tab.getByRole("button", { name: "Send code" }).waitFor();
  await enterCode(tabs[0], app.email, app.outbox);
  for (const tab of tabs.slice(1)) await tab.getByText("This browser is already connected.").waitFor();
  await context.close();
});

test("a pairing link signs in with a token until the token is revoked", async () => {
  const site = await app.open();
  await site.goto(`${app.platform}/auth`);
  await site.getByLabel("Email").fill(app.email);
  await site.getByRole("button", { name: "Sign in" }).click();
  await site.getByLabel("Code from the email").waitFor();
  const code = (await app.readMails())[0]?.code ?? "";
  await site.getByLabel("Code from the email").fill(code);
  await site.getByRole("button", { name: "Sign in" }).click();
  await site.getByLabel("Name of a new token").fill("My laptop");
  await site.getByRole("button", { name: "Make token" }).click();
  const token = (await site.locator("p > code").textContent()) ?? "";
  expect(token).toMatch(/^orvane_pat_/);

  const page = await app.open(`/pair?email=ADA@example.com#code=${token}%`);
  await page.getByLabel("API key").waitFor();
  await skipWelcome(page);
  expect(page.url()).toBe(`${app.address}/pair`);
  await page.getByLabel("API key").fill(token);
  await page.getByRole("button", { name: "Connect" }).click();
  await accountButton(page, app.email).waitFor();
  await page.reload();
  await accountButton(page, app.email).waitFor();
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain(token.slice(11));

  await site.getByRole("button", { name: "Revoke" }).click();
  await site.getByRole("button", { name: "Revoke" }).waitFor({ state: "detached" });
  await page.close(); // The page would reload as soon as it notices the revocation, which can cancel a navigation.
  await (await app.open()).getByRole("button", { name: "Send code" }).waitFor();
});

test("the first frame uses the stored skin, a slow or down platform is reported, and the app opens without its styles", async () => {
  const context = await app.browser.newContext();
  const page = await app.signIn(context);
  await page.evaluate(() => localStorage.setItem("vym-skin", "lagoon"));
  await page.addInitScript(() =>
    requestAnimationFrame(() => {
      document.documentElement.dataset.firstGround = getComputedStyle(document.body).backgroundColor;
    }),
  );
  await app.setFaults({ delay: { "/v1/accounts": 60_000 } });
  await page.reload();
  expect(await page.locator("[data-first-ground]").getAttribute("data-first-ground")).toBe("rgb(223, 236, 235)");
  await page.getByText("Orvane is unreachable right now (no answer in 15 seconds)").waitFor();

  const tryAgain = page.getByRole("button", { name: "Try again" });
  await app.setFaults({ drop: ["/v1/accounts"] });
  await tryAgain.click();
  await page.getByText("Orvane is unreachable right now (Failed to fetch)").waitFor();
  await app.setFaults({});
  await accountButton(page, app.email).waitFor(); // The app opens without further input.

  await page.route("**/*.css", (route) => route.abort());
  await page.reload();
  await accountButton(page, app.email).waitFor();
  await context.close();
});

test("if a script fails to load at the start, the page offers to reload", async () => {
  const context = await app.browser.newContext();
  await context.route("**/assets/start-*.js", (route) => route.abort());
  const page = await context.newPage();
  await page.goto(app.address);
  const reload = page.getByRole("alert").getByRole("button", { name: "Reload" });
  await reload.waitFor();
  await context.unrouteAll();
  await reload.click();
  await page.getByRole("button", { name: "Send code" }).waitFor();
  await context.close();
});

test("an app that loses the connection while it starts opens once it is back, and one that can't start says so", async () => {
  const context = await app.browser.newContext();
  const page = await app.signIn(context);
  const isFetch = (request: Request) => request.resourceType() === "fetch";
  // If the platform is unreachable, the app shows the sign-in screen, whose code the browser may not have cached.
  const drop = (isLost: (request: Request) => boolean) =>
    page.route("**", (route, request) =>
      isLost(request) || request.url().includes("sign-in-screen") ? route.abort() : route.fallback(),
    );
  await drop(isFetch);
  await page.reload();
  await page.getByRole("alert").filter({ hasText: "could not be loaded" }).waitFor();
  await page.unrouteAll();
  await accountButton(page, app.email).waitFor();

  await drop((request) => isFetch(request) && request.url().includes("/v1/"));
  await page.reload();
  const reload = page.getByRole("button", { name: "Reload" });
  await reload.waitFor();
  await page.unrouteAll();
  await reload.click();
  await accountButton(page, app.email).waitFor();
  await context.close();
});
