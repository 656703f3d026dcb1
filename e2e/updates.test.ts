import { execFile } from "node:child_process";
import { generateKeyPairSync } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import type { Page } from "playwright-core";
import { extract } from "tar";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { accountButton, signInWithCode } from "./app";
import { closeSettings, openSettings } from "./app-settings";
import { launchBrowser } from "./browser";
import { codeFrame, daemonPid, leaveCodeMode } from "./code";
import { makeBotSay, messageText } from "./conversation";
import { type Desktop, type DesktopApp, openDesktop } from "./desktop";
import { canShowWindows } from "./display";

declare global {
  interface Window {
    openedTracks?: MediaStreamTrack[];
  }
}

const EMAIL = "alex@orvane.local";

let desktop: Desktop;
let installed: string;
let app: DesktopApp;
let page: Page;
beforeAll(async () => {
  desktop = await openDesktop();
  installed = join(desktop.home, "orvane");
  const key = join(desktop.home, "key.pem");
  writeFileSync(key, generateKeyPairSync("ed25519").privateKey.export({ format: "pem", type: "pkcs8" }));
  const buildRelease = (version: string, out: string) =>
    promisify(execFile)(process.execPath, ["scripts/release.mjs", "--version", version, "--out", out], {
      env: { ...process.env, ORVANE_RELEASE_KEY: key },
    });
  await Promise.all([
    buildRelease("1.0.0", desktop.home),
    canShowWindows && buildRelease("1.0.1", join(desktop.data, "updates")),
  ]);
  await unpackFirstRelease();
});
afterAll(() => desktop?.stop());

const banner = () => page.getByRole("region", { name: "Updates" });
const installedVersion = () => JSON.parse(readFileSync(join(installed, "package.json"), "utf8")).version;

function unpackFirstRelease(): Promise<void> {
  const archive = readdirSync(desktop.home).find((name) => name.endsWith(".tar.gz")) ?? "";
  return extract({ file: join(desktop.home, archive), cwd: desktop.home });
}

async function startOldVersion(): Promise<void> {
  app = await desktop.startRelease(installed);
  page = await app.page();
}

async function downloadUpdate(): Promise<void> {
  const dialog = await openSettings(page);
  // Start the check through the bridge, because the settings have no button for it once the scheduled check has run.
  await page.evaluate(() => window.vyr?.updater?.check());
  await dialog.getByText("1.0.1 available").waitFor();
  await closeSettings(page);
  await banner().getByText("Orvane 1.0.1 is available").waitFor();
  await banner().getByRole("button", { name: "Download" }).click();
  await banner().getByText("1.0.1 is ready").waitFor();
}

test("an unpacked release shows the sign-in page without a window", async () => {
  const served = await desktop.launch(process.execPath, installed, "scripts/start.mjs", "--web");
  await expect.poll(served.output).toMatch(/ready: \S+ /);
  const browser = await launchBrowser();
  const visitor = await browser.newPage();
  await visitor.goto(/ready: (\S+)/.exec(served.output())?.[1] ?? "");
  await visitor.getByLabel("Email").waitFor();
  await browser.close();
  served.quit();
  await served.ended;
});

describe.skipIf(!canShowWindows)("in a window", () => {
  beforeAll(async () => {
    await startOldVersion();
    await page.getByLabel("Email").waitFor();
    await signInWithCode(page, EMAIL, /mail: (\S+)\)/.exec(app.output())?.[1] ?? "");
  });

  test("the microphone test shows a level, and closing the dialog releases the device", async () => {
    await page.evaluate(() => {
      const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
      navigator.mediaDevices.getUserMedia = async (constraints) => {
        const stream = await open(constraints);
        window.openedTracks = [...(window.openedTracks ?? []), ...stream.getTracks()];
        return stream;
      };
    });
    const dialog = await openSettings(page);
    await dialog.getByRole("button", { name: "Test" }).click();
    await dialog.getByRole("meter").waitFor();
    await page.waitForFunction(() => Number(document.querySelector("[role=meter]")?.ariaValueNow) > 0);
    await expectAccessible(page);
    await closeSettings(page);
    await page.waitForFunction(() => window.openedTracks?.every(({ readyState }) => readyState === "ended"));
  });

  test("a release claims code links, and its command opens a folder in Code", async () => {
    const entry = readFileSync(join(desktop.home, "share/orvane-zoravar/open"), "utf8");
    expect(entry).toContain(join(installed, "scripts/start.mjs"));

    const command = join(desktop.home, "orvane-ide");
    symlinkSync(join(installed, "dist/orvane-code/bin/orvane-ide"), command);
    expect(await (await desktop.launch(command, desktop.home, "garden")).ended).toBe(1);
    mkdirSync(join(desktop.home, "garden"));
    expect(await (await desktop.launch(command, desktop.home, "garden")).ended).toBe(0);
    const code = await codeFrame(page);
    await code.getByText("What shall we do in garden?").waitFor();
    await code.getByRole("textbox", { name: "Message" }).fill("say: From a release");
    await code.getByRole("button", { name: "Send" }).click();
    await code.getByRole("log").getByText("From a release", { exact: true }).waitFor();
    await leaveCodeMode(page);
  });

  test("quitting installs a downloaded update", async () => {
    await makeBotSay(page, "Before the update");
    await downloadUpdate();
    await page.evaluate(() => void window.vyr?.windowControls?.close());
    expect(await app.ended).toBe(0);
    expect(installedVersion()).toBe("1.0.1");
    expect(daemonPid(desktop)).toBeUndefined();
  });

  test("opening the app again while it quits opens the new version", async () => {
    await unpackFirstRelease();
    await startOldVersion();
    await downloadUpdate();
    const closed = page.waitForEvent("close");
    await page.evaluate(() => void window.vyr?.windowControls?.close());
    await closed;
    const reopened = await desktop.startRelease(installed);
    await expect.poll(app.output, { timeout: 200_000 }).toContain("[orvane updater]");
    expect(app.output()).toContain("the update is installed");
    expect(await reopened.ended).toBe(0);
    page = await app.page();
    await accountButton(page, EMAIL).waitFor();
    expect(installedVersion()).toBe("1.0.1");
    app.quit();
    await app.ended;
  });

  test("a restart runs the new version, signed in and with its threads and drafts", async () => {
    await unpackFirstRelease();
    await startOldVersion();
    const field = () => page.getByRole("textbox", { name: /^Message / });
    await field().fill("An unsent thought");
    await downloadUpdate();
    await expectAccessible(page);
    await banner().getByRole("button", { name: "Restart to update" }).click();
    await expect.poll(app.output, { timeout: 200_000 }).toContain("the update is installed");

    page = await app.page();
    await accountButton(page, EMAIL).waitFor();
    await messageText(page, "Before the update").waitFor();
    await expect.poll(() => field().inputValue()).toBe("An unsent thought");
    expect(await page.evaluate(() => window.vyr?.orvane?.appInfo())).toMatchObject({
      version: "1.0.1",
      packaged: true,
    });
    const dialog = await openSettings(page);
    await dialog.getByRole("button", { name: "Check for updates" }).click();
    await expect
      .poll(() => page.evaluate(() => new Promise((resolve) => window.vyr?.updater?.onState(resolve))))
      .toMatchObject({ message: "up-to-date" });
    expect(existsSync(`${installed}.update`)).toBe(false);
  });
});
