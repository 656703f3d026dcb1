import { type ChildProcess, spawn } from "node:child_process";
import { randomInt } from "node:crypto";
import { once } from "node:events";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Browser, BrowserContext, Locator, Page } from "playwright-core";
import { launchBrowser } from "./browser";

/** An email in the local platform's outbox. */
interface Mail {
  readonly to: string;
  readonly code: string | null;
  readonly link?: string;
}

/** An app instance for one test file, started by the real start script, with its own data folder, port and browser. */
export interface RunningApp {
  readonly address: string;
  readonly platform: string;
  readonly email: string;
  /** The secret address of the platform's outbox. */
  readonly outbox: string;
  readonly browser: Browser;
  readonly context: BrowserContext;
  /** Opens a page of the app in the default browser context. */
  open(path?: string): Promise<Page>;
  /** Opens the app and signs in with the first account. Pass another context to simulate a second device. */
  signIn(device?: BrowserContext): Promise<Page>;
  readMails(): Promise<Mail[]>;
  /** Replaces the platform's active injected faults. */
  setFaults(faults: object): Promise<void>;
  /** Restarts the app with the same data folder and port. `change` can edit the folder while the app is down. */
  restart(change?: (folder: string) => void): Promise<void>;
  /** Kills the platform's process without warning. `restart` brings it back. */
  killPlatform(): Promise<void>;
  stop(): Promise<void>;
}

/** Starts the app. `switches` are additional command-line switches for the browser. */
export async function startApp(switches?: readonly string[]): Promise<RunningApp> {
  const data = mkdtempSync(join(tmpdir(), "orvane-e2e-"));
  const [first, browser] = await Promise.all([findPort().then((port) => start(data, port)), launchBrowser(switches)]);
  let started = first;
  const context = await browser.newContext({ viewport: { width: 1100, height: 750 } });
  const { address, outbox, email } = started;
  const platform = new URL(outbox).origin;

  const open = async (path = "/", device = context) => {
    const page = await device.newPage();
    await page.goto(address + path);
    return page;
  };
  return {
    address,
    platform,
    email,
    outbox,
    browser,
    context,
    open,
    readMails: () => readOutbox(outbox),
    async signIn(device) {
      const page = await open("/", device);
      await signInWithCode(page, email, outbox);
      return page;
    },
    async setFaults(faults) {
      await fetch(`${platform}/faults`, { method: "POST", body: JSON.stringify(faults) });
    },
    async restart(change) {
      await endProcess(started.process);
      change?.(data);
      started = await start(data, Number(new URL(address).port));
    },
    async killPlatform() {
      process.kill(JSON.parse(readFileSync(join(data, "in-use.json"), "utf8")).pid, "SIGKILL");
      await endProcess(started.process);
    },
    async stop() {
      await browser.close();
      await endProcess(started.process);
      rmSync(data, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** Returns a free port below the ephemeral port range, so that no other program gets it while the app restarts. */
export async function findPort(): Promise<number> {
  for (;;) {
    const port = randomInt(11_000, 32_000);
    const server = createServer().listen(port, "127.0.0.1");
    const isFree = await once(server, "listening").then(
      () => true,
      () => false,
    );
    if (!isFree) continue;
    await once(server.close(), "close");
    return port;
  }
}

interface Started {
  readonly process: ChildProcess;
  readonly address: string;
  readonly email: string;
  readonly outbox: string;
}

function start(data: string, port: number): Promise<Started> {
  const options = ["--web", "--port", String(port), "--data", data, "--faults"];
  const child = spawn(process.execPath, ["scripts/start.mjs", ...options], { stdio: ["ignore", "pipe", "inherit"] });
  return new Promise((resolve, reject) => {
    let output = "";
    child.stdout.on("data", (text) => {
      output += text;
      const ready = /Orvane is ready: (\S+) \(sign in as (\S+), mail: (\S+)\)/.exec(output);
      if (!ready) return;
      const [, address = "", email = "", outbox = ""] = ready;
      resolve({ process: child, address, email, outbox });
    });
    child.once("exit", () => reject(new Error(`The app ended before it was ready: ${output}`)));
  });
}

function endProcess(child: ChildProcess): Promise<void> {
  return new Promise((resolve) => {
    if (child.exitCode !== null) return resolve();
    child.once("exit", () => resolve());
    child.kill("SIGTERM");
  });
}

/** Returns the signed-in user's menu button. It is visible once the app has loaded. */
export function accountButton(page: Page, email: string): Locator {
  return page.getByRole("complementary").getByRole("button", { name: email.split("@")[0], exact: true });
}

/** Signs in on a page that shows the sign-in screen, with the code that arrives in the platform's outbox. */
export async function signInWithCode(page: Page, email: string, outbox: string): Promise<void> {
  await enterCode(page, email, outbox);
  // On a phone, the home screen has a tab bar instead of the account menu.
  await accountButton(page, email)
    .or(page.getByRole("navigation", { name: "Bots and navigation" }))
    .first()
    .waitFor();
}

/** Like `signInWithCode`, but does not wait for the list of bots, because another screen may follow the sign-in. */
export async function enterCode(page: Page, email: string, outbox: string): Promise<void> {
  await page.getByLabel("Email").waitFor();
  await skipWelcome(page);
  await enterFirstCode(page, email, outbox);
}

/** Marks the welcome flow as completed for every user of this page, because it would cover the app. */
export async function skipWelcome(page: Page): Promise<void> {
  await page.addInitScript(() => {
    if (window === top) localStorage.setItem("vym-email-gate", "submitted");
  });
}

/** Signs in as a new user, so that the welcome flow opens. */
export async function enterFirstCode(page: Page, email: string, outbox: string): Promise<void> {
  await page.getByLabel("Email").fill(email);
  await page.getByRole("button", { name: "Send code" }).click();
  await fillMailedCode(page, email, outbox);
  await page.getByRole("button", { name: "Sign in", exact: true }).click();
}

/** Creates an account on the platform's web site. */
export async function signUpOnWebSite(site: Page, email: string, app: RunningApp): Promise<void> {
  await site.goto(`${app.platform}/auth?mode=signup`);
  await site.getByLabel("Email").fill(email);
  await site.getByRole("button", { name: "Continue" }).click();
  await fillMailedCode(site, email, app.outbox);
  await site.getByLabel("Password").fill("a good long password");
  await site.getByRole("button", { name: "Create account" }).click();
  await site.getByText("Your account is ready").waitFor();
}

async function fillMailedCode(page: Page, email: string, outbox: string): Promise<void> {
  const codeField = page.getByLabel("Code from the email");
  await codeField.waitFor();
  const mail = (await readOutbox(outbox)).find((candidate) => candidate.to === email);
  await codeField.fill(mail?.code ?? "");
}

async function readOutbox(outbox: string): Promise<Mail[]> {
  const response = await fetch(outbox, { headers: { accept: "application/json" } });
  return response.json();
}

export async function signOut(page: Page, email: string): Promise<void> {
  await accountButton(page, email).click();
  await page.getByRole("menuitem", { name: "Sign out" }).click();
}
