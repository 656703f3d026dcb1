import { execFile, execFileSync } from "node:child_process";
import { generateKeyPairSync } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import type { Page } from "playwright-core";
import { extract } from "tar";
import { afterAll, beforeAll, expect, test } from "vitest";
import { signInWithCode } from "./app";
import { callApi, makeBotSay, messageText } from "./conversation";
import { type Desktop, type DesktopApp, openDesktop } from "./desktop";
import { canRunSession, openSession, type Session } from "./session";

let session: Session;
let desktop: Desktop;
let installed: string;
let app: DesktopApp;
let page: Page;

beforeAll(async () => {
  if (!canRunSession) return;
  session = await openSession();
  desktop = await openDesktop(undefined, undefined, session);
  const key = join(desktop.home, "key.pem");
  writeFileSync(key, generateKeyPairSync("ed25519").privateKey.export({ format: "pem", type: "pkcs8" }));
  await promisify(execFile)(process.execPath, ["scripts/release.mjs", "--version", "1.0.0", "--out", desktop.home], {
    env: { ...process.env, ORVANE_RELEASE_KEY: key },
  });
  const folder = join(desktop.home, `my "100%" apps`);
  mkdirSync(folder);
  const archive = readdirSync(desktop.home).find((name) => name.endsWith(".tar.gz")) ?? "";
  await extract({ file: join(desktop.home, archive), cwd: folder });
  installed = join(folder, "orvane");
});
afterAll(async () => {
  await desktop?.stop();
  session?.stop();
});

/** Opens a link with the system's own opener, as other programs do. */
function openLink(link: string): void {
  const { home } = desktop;
  const folders = { HOME: home, XDG_CONFIG_HOME: join(home, "config"), XDG_DATA_HOME: join(home, "share") };
  const env = { ...process.env, ...session.environment, ...folders, ORVANE_BROWSER: join(home, "programs/browser") };
  execFile("/usr/bin/xdg-open", [link], { env });
}

test.skipIf(!canRunSession)("a link opens its thread in an installed release, running or not", async () => {
  app = await desktop.startRelease(installed);
  page = await app.page();
  await page.getByLabel("Email").waitFor();
  await signInWithCode(page, "alex@orvane.local", /mail: (\S+)\)/.exec(app.output())?.[1] ?? "");
  await makeBotSay(page, "In the first thread");
  const [bot] = (await callApi(page, "GET", "/api/bots")).bots;
  const link = `orvanebot://thread/${bot?.threadId}?bot=${bot?.id}`;
  await expect.poll(() => existsSync(join(desktop.home, "share/orvane-zoravar/open"))).toBe(true);
  const linkHandler = () =>
    execFileSync("/usr/bin/xdg-mime", ["query", "default", "x-scheme-handler/orvanebot"], {
      env: {
        ...process.env,
        XDG_CONFIG_HOME: join(desktop.home, "config"),
        XDG_DATA_HOME: join(desktop.home, "share"),
      },
      encoding: "utf8",
    }).trim();
  await expect.poll(linkHandler).toBe("orvane-zoravar.desktop");

  await page.getByRole("button", { name: "New thread" }).first().click();
  await messageText(page, "In the first thread").waitFor({ state: "detached" });
  openLink(link);
  await messageText(page, "In the first thread").waitFor();

  app.quit();
  expect(await app.ended).toBe(0);
  openLink(link);
  page = await app.page();
  await messageText(page, "In the first thread").waitFor();
  await page.evaluate(() => void window.vyr?.windowControls?.close());
});
