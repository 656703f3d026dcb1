import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

async function openScreen(name: string, width = 1100): Promise<Page> {
  const context = await app.browser.newContext({ viewport: { width, height: 900 } });
  onTestFinished(() => context.close());
  const screen = await context.newPage();
  await screen.goto(`${app.address}/gallery?screen=${name}`);
  return screen;
}

const requestsTo = (screen: Page, part: string) =>
  screen.evaluate((part) => window.galleryServer?.requests.filter((line) => line.includes(part)).length ?? 0, part);

interface Hold {
  /** Continues the first request, or responds to it with an error. */
  release(error?: string): Promise<void>;
  /** The bodies of all requests to the path so far. */
  bodies(): Promise<unknown[]>;
}

/** Delays the first request to a path. */
async function holdFirst(screen: Page, path: string): Promise<Hold> {
  const hold = await screen.evaluateHandle((path) => {
    const send = window.fetch;
    const bodies: unknown[] = [];
    let release = (_error?: string) => {};
    const released = new Promise<string | undefined>((resolve) => {
      release = resolve;
    });
    window.fetch = async (target, options) => {
      if (!String(target).endsWith(path)) return send(target, options);
      bodies.push(JSON.parse(String(options?.body)));
      const error = bodies.length === 1 ? await released : undefined;
      return error ? Response.json({ error }, { status: 503 }) : send(target, options);
    };
    return { release, bodies };
  }, path);
  return {
    release: (error) => hold.evaluate(({ release }, error) => release(error), error),
    bodies: () => hold.evaluate(({ bodies }) => bodies),
  };
}

test("a key is tested, saved and cleared, and leaves no trace in the page or its storage", async () => {
  const screen = await openScreen("provider-keys", 390);
  const key = "sk-ant-sample-4711";
  const field = screen.getByLabel("Anthropic API key", { exact: true });
  const row = screen.locator("form").filter({ has: field });
  const pressButton = (name: string) => row.getByRole("button", { name, exact: true }).press("Enter");

  await field.fill(key);
  await pressButton("Test");
  await row.getByText("Unsaved key — save it to use it. API key authenticated. Chat not tested.").waitFor();
  expect(await requestsTo(screen, "PUT /api/config")).toBe(0);
  await field.press("Enter");
  await row.getByText("Configured").waitFor();
  await pressButton("Test");
  await row.getByText("Saved key: API key authenticated. Chat not tested.").waitFor();
  await expectAccessible(screen);

  const page = await screen.evaluate(() =>
    [
      document.documentElement.outerHTML,
      ...Array.from(document.querySelectorAll("input"), ({ value }) => value),
      JSON.stringify([{ ...localStorage }, { ...sessionStorage }]),
    ].join(),
  );
  expect(page).not.toContain(key);
  expect(JSON.stringify(await screen.context().storageState({ indexedDB: true }))).not.toContain(key);

  const hold = await holdFirst(screen, "/api/keys/test");
  await field.fill("wrong");
  await pressButton("Test");
  await row.getByRole("button", { name: "Testing…" }).waitFor();
  await field.fill("wrong-too");
  await hold.release();
  await pressButton("Test");
  await row.getByText("Unsaved key — save it to use it. The provider rejected this key.").waitFor();
  expect(await hold.bodies()).toEqual([
    { provider: "anthropic", key: "wrong" },
    { provider: "anthropic", key: "wrong-too" },
  ]);
  await field.fill("");
  expect(await row.getByRole("status").textContent()).toBe("");
  await pressButton("Clear");
  await row.getByText("Configured").waitFor({ state: "detached" });
});

test("with the desktop shell, it stores three of the keys and no route gets them", async () => {
  const screen = await openScreen("provider-keys");
  await screen.getByRole("button", { name: "Desktop shell" }).click();
  await screen.locator("summary", { hasText: "Connected apps" }).click();
  const saveKey = async (label: string) => {
    const field = screen.getByLabel(label, { exact: true });
    await field.fill("sample-key");
    await field.press("Enter");
    await screen.locator("form").filter({ has: field }).getByText("Configured").waitFor();
  };
  for (const label of ["Box API key", "OpenCode API key", "Composio project key"]) await saveKey(label);
  await screen.getByText("The shell stored boxToken, opencodeGoApiKey, composioApiKey").waitFor();
  expect(await requestsTo(screen, "PUT /api/config")).toBe(0);
  await saveKey("xAI API key");
  expect(await requestsTo(screen, "PUT /api/config")).toBe(1);
});

test("five quick changes of a remote bot make two requests, and the last four survive the failure of the first", async () => {
  const screen = await openScreen("remote-bot");
  const panel = screen.getByRole("dialog", { name: "Remote agent settings" });
  await panel.getByRole("option", { name: "Amber — warm" }).waitFor({ state: "attached" });
  const hold = await holdFirst(screen, "/api/bots/ledger/profile");
  await panel.getByLabel("Title").fill("Bookkeeper");
  await panel.getByLabel("Description").fill("Keeps the books");
  await panel.getByLabel("Name", { exact: true }).fill("  Penny ");
  await panel.getByLabel("Ledger's voice").selectOption("amber");
  await panel.getByRole("switch", { name: "Read this bot's replies aloud" }).click();
  await hold.release("The host is busy");
  await expect
    .poll(() => hold.bodies())
    .toEqual([
      { title: "Bookkeeper" },
      { description: "Keeps the books", name: "Penny", voice: "amber", speakReplies: true },
    ]);
  await panel.getByText("Not saved. Your text is kept here.").waitFor();
  expect(await panel.getByLabel("Title").inputValue()).toBe("Bookkeeper");
  await expectAccessible(screen);
  await panel.getByRole("button", { name: "Save again" }).click();
  await panel.getByText("Not saved.").waitFor({ state: "detached" });

  await panel.getByLabel("Description").fill("Keeps all the books");
  await screen.keyboard.press("Escape");
  await panel.waitFor({ state: "detached" });
  await expect.poll(() => hold.bodies()).toContainEqual({ description: "Keeps all the books" });
});

test("the voice card connects each engine, and Try speaks through the read-aloud player", async () => {
  const screen = await openScreen("voice-settings");
  const engine = screen.getByLabel("Voice engine");
  const saveKey = async (label: string) => {
    await screen.getByLabel(label, { exact: true }).fill("sample-key");
    await screen.keyboard.press("Enter");
    await screen.getByText("Connected", { exact: true }).waitFor();
  };
  await saveKey("ElevenLabs key");
  await engine.selectOption("Fish Audio");
  await saveKey("Fish Audio key");
  await engine.selectOption("Grok (xAI)");
  await screen.getByText("Add an xAI API key in Settings").waitFor();
  await engine.selectOption("Chatterbox (local)");
  const address = screen.getByLabel("Chatterbox server address");
  await address.fill("127.0.0.1:4123");
  await address.press("Enter");
  await screen.getByText("The server address must start with http:// or https://").waitFor();
  await address.fill("HTTP://127.0.0.1:4123");
  await address.press("Enter");
  await screen.getByText("Saved", { exact: true }).waitFor();

  const hear = screen.getByRole("button", { name: "Hear this voice" });
  expect(await hear.isDisabled()).toBe(true);
  await screen.getByLabel("Ledger's voice").selectOption("flint");
  await hear.click();
  await expect.poll(() => requestsTo(screen, "POST /api/tts/speak")).toBe(1);
  await screen.evaluate(() => window.galleryServer?.setFaults({ refuse: "writes", only: "/api/tts" }));
  await hear.click();
  await screen.getByText("The scripted server refused this request.").waitFor();
  await expectAccessible(screen);

  await screen.getByLabel("Window").selectOption("Remote client on a Mac");
  await screen.getByLabel("Voice output on this Mac").waitFor();
  expect(await engine.count()).toBe(0);
});

test("the hidden cards choose where a bot works and which teams it leads", async () => {
  const screen = await openScreen("hidden-bot-cards");
  const placeButton = (name: string) => screen.getByRole("group", { name: "Works on" }).getByRole("button", { name });
  const browser = screen.getByRole("switch", { name: "Give this bot a built-in browser" });
  await screen.getByRole("button", { name: "Self-hosted VPS" }).click();
  await screen.getByRole("switch", { name: "Start VPS automatically" }).click();
  await placeButton("Off").click();
  await screen.getByText("Off means no screen.").waitFor();
  expect(await browser.isDisabled()).toBe(true);
  await placeButton("Browser").click();
  await screen.getByText("This bot has its own browser with its own logins.").waitFor();

  await screen.getByText("Make this bot the General Chief and hand the role over from Scout.").waitFor();
  await screen.getByRole("switch", { name: "Chief of Staff" }).click();
  await screen.locator("summary", { hasText: "Additional teams" }).click();
  await screen.getByRole("checkbox", { name: "Research" }).check();
  await screen.getByRole("button", { name: "Save team access" }).click();
  await expectAccessible(screen);
  await expect
    .poll(() => screen.evaluate(() => window.galleryServer?.state.bots[0]))
    .toMatchObject({
      computer: "browser",
      cloudBackend: "vps",
      autoStartVps: true,
      chiefOfStaff: true,
      managedSections: ["Research"],
    });
});
