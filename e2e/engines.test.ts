import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

interface Options {
  readonly width?: number;
  readonly prepare?: (screen: Page) => Promise<void>;
}

/** Opens a gallery screen whose scripted server manages engines. The vendors' sign-in pages are empty. */
async function openScreen(name: string, { width = 1100, prepare }: Options = {}): Promise<Page> {
  const context = await app.browser.newContext({ viewport: { width, height: 900 } });
  onTestFinished(() => context.close());
  await context.route(/^https:/, (route) => route.fulfill({ body: "The maker's page" }));
  const screen = await context.newPage();
  await prepare?.(screen);
  await screen.goto(`${app.address}/gallery?screen=${name}`);
  return screen;
}

const card = (screen: Page, id: string) => screen.locator(`[data-engine-card="${id}"]`);
const cardNamed = (screen: Page, name: string) =>
  screen.locator("[data-engine-card]").filter({ has: screen.getByText(name, { exact: true }) });
const pressButton = (scope: Page | Locator, name: string | RegExp) =>
  scope.getByRole("button", { name, exact: true }).press("Enter");
const expandDetails = (scope: Locator, label: string) => scope.locator("summary", { hasText: label }).press("Enter");
const clickGalleryControl = (screen: Page, name: string) =>
  screen.getByRole("region", { name: "Gallery controls" }).getByRole("button", { name }).click();
const requestsTo = (screen: Page, part: string) =>
  screen.evaluate((part) => window.galleryServer?.requests.filter((line) => line.includes(part)).length ?? 0, part);

test("on a phone and by keyboard, engines are installed, signed in to in each way, and become ready", async () => {
  const screen = await openScreen("engines", { width: 390 });
  const waitForReadyCount = (count: number) => screen.getByText(`${count} engines`, { exact: true }).first().waitFor();
  await waitForReadyCount(4);

  const codex = card(screen, "codex");
  await expandDetails(codex, "Codex");
  await pressButton(codex, "Install Codex on this server");
  await pressButton(codex, "Connect ChatGPT");
  await codex.getByText("WXYZ-1001").waitFor();
  expect(await codex.getByRole("link", { name: "Open ChatGPT sign-in" }).getAttribute("href")).toBe(
    "https://auth.openai.com/codex/device",
  );
  await expectAccessible(screen);
  await clickGalleryControl(screen, "Complete the sign-in");
  await codex.getByText("ChatGPT connected on this server · mara@example.com").waitFor();
  await waitForReadyCount(5);

  const work = card(screen, "claude-work");
  await expandDetails(work, "Work");
  await pressButton(work, "Sign in to Claude");
  await work.getByLabel("Paste the code from that page").fill("wrong-code");
  await screen.keyboard.press("Enter");
  await work.getByText("The code was not accepted.").waitFor();
  await pressButton(work, "Sign in to Claude");
  await work.getByLabel("Paste the code from that page").fill("right-code");
  await screen.keyboard.press("Enter");
  await work.getByText("Claude connected · mara@example.com").waitFor();
  await waitForReadyCount(6);

  const antigravity = card(screen, "antigravity");
  await expandDetails(antigravity, "Antigravity");
  await antigravity.getByText("115 MB download from Google.").waitFor();
  await pressButton(antigravity, "Install Antigravity");
  await clickGalleryControl(screen, "Forge sign-in links");
  await pressButton(antigravity, "Sign in with Google");
  await antigravity.getByText("Google sign-in did not return a link.").waitFor();
  expect(screen.context().pages()).toHaveLength(1);
  await clickGalleryControl(screen, "Forge sign-in links");
  const opened = screen.context().waitForEvent("page");
  await pressButton(antigravity, "Sign in with Google");
  await (await opened).getByText("The maker's page").waitFor();
  await expandDetails(antigravity, "Signing in from another computer?");
  await antigravity.getByRole("textbox").first().fill("http://127.0.0.1:51121/?code=sample");
  await pressButton(antigravity, "Send redirect to server");
  await waitForReadyCount(7);

  await expandDetails(card(screen, "grok"), "Grok");
  await card(screen, "grok").getByText("./sample-install grok").waitFor();
  await clickGalleryControl(screen, "Run the terminal commands");
  await pressButton(screen, "Check again");
  await card(screen, "grok").getByText("./sample-sign-in grok").waitFor();
  await clickGalleryControl(screen, "Run the terminal commands");
  await pressButton(screen, "Check again");
  await card(screen, "grok").getByText("Ready", { exact: true }).waitFor();
});

test("a code can be cancelled, expires and is requested again, and leaving the screen ends the polling", async () => {
  const screen = await openScreen("engines-step", { prepare: (screen) => screen.clock.install() });
  await pressButton(screen, /^Codex/);
  await pressButton(screen, "Install Codex on this server");
  await pressButton(screen, "Connect ChatGPT");
  await pressButton(screen, "Cancel sign-in");
  await screen.getByText("Sign-in cancelled.").waitFor();

  await clickGalleryControl(screen, "Codes expire after 3 s");
  await pressButton(screen, "Connect ChatGPT");
  await screen.getByText("This code expired.").waitFor();

  await clickGalleryControl(screen, "Codes expire after 3 s");
  await pressButton(screen, "Connect ChatGPT");
  await screen.getByText("WXYZ-1003").waitFor();
  const before = await requestsTo(screen, "auth/status");
  await screen.clock.runFor(2000);
  await expect.poll(() => requestsTo(screen, "auth/status")).toBeGreaterThan(before);
  await expectAccessible(screen);
  await pressButton(screen, "Skip tour");
  await screen.getByRole("button", { name: "Start again" }).waitFor();
  const after = await requestsTo(screen, "auth/status");
  await screen.clock.runFor(60_000);
  expect(await requestsTo(screen, "auth/status")).toBe(after);
});

test("an account is added once, renamed, and removed only while no bot uses it", async () => {
  const screen = await openScreen("engines");
  await pressButton(screen, "Add Claude account");
  await screen.getByLabel("Account name").last().fill("Home");
  await screen.getByRole("button", { name: "Add Claude account" }).dblclick();
  const home = cardNamed(screen, "Home");
  await expandDetails(home, "Home");
  expect(await requestsTo(screen, "POST /api/instances/claude-accounts")).toBe(1);

  await expandDetails(home, "Manage account and sign-in");
  await home.getByLabel("Account name").fill("Cabin");
  await pressButton(home, "Save");
  const cabin = cardNamed(screen, "Cabin");
  const remove = cabin.getByRole("button", { name: "Remove account" });
  await remove.waitFor();
  const instanceId = await cabin.getAttribute("data-engine-card");
  const setEngine = (instanceId: string | null) =>
    screen.evaluate(async (instanceId) => {
      const id = window.galleryServer?.state.bots[0]?.id;
      const body = JSON.stringify({ modelSelection: { instanceId, model: "m1" } });
      await fetch(`/api/bots/${id}`, { method: "PATCH", body });
    }, instanceId);
  await setEngine(instanceId);
  await cabin.getByText("Choose a different engine for every bot").waitFor();
  expect(await remove.isDisabled()).toBe(true);
  await setEngine("orvane");
  await cabin.getByText("This removes the account from Orvane Zoravar only.").waitFor();
  await remove.press("Enter");
  await pressButton(screen.getByRole("alertdialog"), "Remove account");
  await cabin.waitFor({ state: "detached" });

  const claude = card(screen, "claude");
  await expandDetails(claude, "Claude");
  await expandDetails(claude, "Manage account and sign-in");
  await pressButton(claude, "Sign out of Claude");
  await pressButton(screen.getByRole("alertdialog"), "Sign out of Claude");
  await claude.getByText("Sign-in required").waitFor();
});

test("a path whose test fails is saved only on request, and an icon only once the server has it", async () => {
  const screen = await openScreen("engines");
  const claude = card(screen, "claude");
  await expandDetails(claude, "Claude");
  await expandDetails(claude, "CLI path and updates");
  await pressButton(claude, "Set CLI…");
  await claude.getByLabel("Claude custom CLI path").fill("/home/claude");
  await screen.keyboard.press("Enter");
  await claude.getByText("/home/claude was not found. Register this path anyway?").waitFor();
  expect(await requestsTo(screen, "PATCH /api/instances")).toBe(0);
  await pressButton(claude, "Save anyway");
  await claude.getByText("/home/claude", { exact: true }).waitFor();
  await pressButton(claude, "Set CLI…");
  await claude.getByLabel("Claude detected CLI").selectOption("/usr/local/bin/claude");
  await pressButton(claude, "Save");
  await claude.getByText("/usr/local/bin/claude", { exact: true }).first().waitFor();

  const icon = claude.getByLabel("Provider icon for Claude", { exact: true });
  await screen.getByLabel("Refuse").selectOption("writes");
  await icon.selectOption("Mistral AI");
  await claude.getByText("The scripted server refused this request.").waitFor();
  expect(await icon.inputValue()).toBe("default");
  await screen.getByLabel("Refuse").selectOption("none");
  await icon.selectOption("Mistral AI");
  await expect.poll(() => icon.inputValue()).toBe("mistral");
  const upload = claude.getByLabel("Upload a custom provider icon for Claude");
  const svg = { name: "icon.png", mimeType: "image/png", buffer: Buffer.from("<svg/>") };
  await upload.setInputFiles(svg);
  await claude.getByText("Upload a complete PNG, JPEG, or WebP image").waitFor();
  await upload.setInputFiles("src/engines/icon/fixtures/lossless-37x21.webp");
  await claude.locator('summary img[src^="data:image/webp"]').waitFor();
  await expectAccessible(screen);
  await screen.getByLabel("Skin").selectOption("atelier");
  await expectAccessible(screen);

  const company = card(screen, "company");
  await expandDetails(company, "Codex (Acme)");
  await company.getByText("This Company connection is managed by your organisation.").waitFor();
  expect(await company.locator("button, input, select, a").count()).toBe(0);
});
