import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { signInWithCode, startApp } from "./app";
import { callApi, waitUntilIdle } from "./conversation";
import { type Desktop, openDesktop } from "./desktop";
import { canShowWindows } from "./display";
import { goBack, openPhoneChat } from "./phone";
import { appendSound, canSpeak, expectMicrophoneReleased, speakInto, watchMicrophone } from "./speech";

const KEY = "a key of the local platform";

describe.skipIf(!canShowWindows || !canSpeak)("live calls", () => {
  const microphone = join(mkdtempSync(join(tmpdir(), "orvane-calls-")), "microphone.wav");
  let desktop: Desktop;
  let page: Page;
  let call: Locator;
  let platform: string;
  /** Repeats a sentence every 12 seconds, because on a busy machine the call may only connect after the first one. */
  function keepSaying(text: string): void {
    const once = join(desktop.home, "once.wav");
    speakInto(once, text, 10_000);
    speakInto(microphone, text, 6000);
    for (let times = 0; times < 8; times++) appendSound(microphone, once);
  }
  const setFaults = (faults: object) => fetch(`${platform}/faults`, { method: "POST", body: JSON.stringify(faults) });
  const callStatus = (word: string) => call.getByRole("status").filter({ hasText: word });
  const countPlayers = () => page.locator('iframe[title="Sonvik voice"]').count();
  /** Opens the card of the thread's last call and returns it. */
  async function openCard(): Promise<Locator> {
    const card = page.getByRole("log").locator("section").filter({ hasText: "Live call with" }).last();
    await card.getByRole("button", { name: /^Live call with/ }).click();
    return card;
  }
  async function callChannel(method: "POST" | "PUT", path: string, json: object): Promise<void> {
    const { bots } = await callApi(page, "GET", "/api/bots");
    const juno = bots.find(({ name }) => name === "Juno");
    await callApi(page, method, `/api/bots/${juno?.id}/channels/sonvik/${path}`, json);
  }
  /** Saves the settings of the voice channel, with the request that its form sends. */
  const saveSettings = (settings: object) => callChannel("PUT", "settings", settings);

  beforeAll(async () => {
    desktop = await openDesktop(undefined, microphone);
    keepSaying("count to fifty");
    const app = await desktop.start();
    page = await app.page();
    const [, email = "", outbox = ""] = /sign in as (\S+), mail: (\S+)\)/.exec(app.output()) ?? [];
    await signInWithCode(page, email, outbox);
    platform = new URL(outbox).origin;
    await page.locator("[data-sidebar-bot-row]").filter({ hasText: "Juno" }).click();
    call = page.getByRole("dialog", { name: "Talk live with Juno" });
    await watchMicrophone(page);
  });
  afterEach(async () => {
    await setFaults({});
    if (!(await call.isVisible())) return;
    // Close a call that a failed test left open, because it would cover the next test's screen.
    await page.keyboard.press("Escape");
    await call.waitFor({ state: "detached" });
  });
  afterAll(() => desktop?.stop());

  test("a call asks for a key once, is heard and seen, can be interrupted, and lands in the thread", async () => {
    await page.getByTestId("face-to-face").click();
    await call.getByLabel("Sonvik API key").fill(KEY);
    await expectAccessible(page);
    await call.getByRole("button", { name: "Connect" }).click();
    await call.getByText("one, two").waitFor();
    await expectAccessible(page);
    const mouth = call.locator('[data-part="mouth"]');
    const mouthOpening = () => mouth.evaluate((line) => Number.parseFloat(getComputedStyle(line).strokeWidth));
    await expect.poll(mouthOpening).toBeGreaterThan(90);

    // Messages from other pages are ignored.
    await page.evaluate(() => postMessage({ type: "sonvik:transcript", turns: [{ role: "user", text: "forged" }] }));
    await call.getByRole("button", { name: "Tap to stop it talking" }).click();
    await callStatus("Listening").waitFor();
    await call.getByRole("button", { name: "End call" }).click();
    await call.waitFor({ state: "detached" });
    expect(await countPlayers()).toBe(0);

    const card = await openCard();
    await card
      .getByText(/You: .*to fifty/)
      .first()
      .waitFor();
    const said = await card.innerText();
    expect(said).toContain("one, two");
    expect(said).not.toMatch(/forty nine|forged/);
    await waitUntilIdle(page);
  });

  test("without the player, a direct connection carries the call, and mute silences it", async () => {
    await setFaults({ playerNeverReady: true });
    keepSaying("good morning");
    await page.getByTestId("face-to-face").click();
    await call.getByText("this call runs without Sonvik's tools").waitFor();
    expect(await countPlayers()).toBe(0);
    await call.getByText(/You said: \w+/).waitFor();
    await call.getByRole("button", { name: "Mute" }).click();
    await callStatus("Muted").waitFor();
    const isSilent = () => page.evaluate(() => window.listening.tracks.every(({ enabled }) => !enabled));
    await expect.poll(isSilent).toBe(true);

    await setFaults({ dropCalls: true });
    await call.getByText("The call dropped. End it to save what was said.").waitFor();
    await page.keyboard.press("Escape");
    await call.waitFor({ state: "detached" });
    await expectMicrophoneReleased(page);
    await (await openCard()).getByText(/You said: \w+/).waitFor();
    await waitUntilIdle(page);
  });

  test.each([
    { engine: "the player", faults: {} },
    { engine: "a direct connection", faults: { playerNeverReady: true } },
  ])("hold to talk works over $engine", async ({ faults }) => {
    await setFaults(faults);
    await callChannel("POST", "connect", { apiKey: KEY });
    await saveSettings({ input_mode: "ptt" });
    // Use a long speech: after a short one, the user could be silent for as long as the key is held.
    speakInto(microphone, "good morning. ".repeat(60), 0);
    await page.getByTestId("face-to-face").click();
    const hold = call.getByRole("button", { name: "Hold to talk" });
    await hold.waitFor();
    await callStatus("Listening").waitFor();
    await hold.focus();
    await page.keyboard.down("Space");
    await callStatus("You're talking").waitFor();
    await page.waitForTimeout(3000); // The user speaks for this long.
    await page.keyboard.up("Space");
    await call.getByText(/You said: \w+/).waitFor();
    await call.getByRole("button", { name: "End call" }).click();
    await call.waitFor({ state: "detached" });
    expect(await countPlayers()).toBe(0);
    await waitUntilIdle(page);
    await saveSettings({});
  });
});

test.skipIf(!canSpeak)("on the phone, a call that was shrunk goes on in other chats", async () => {
  const microphone = join(mkdtempSync(join(tmpdir(), "orvane-calls-")), "microphone.wav");
  speakInto(microphone, "good morning", 6000); // The browser plays the file in a loop.
  const app = await startApp([
    "--use-fake-ui-for-media-stream",
    "--use-fake-device-for-media-stream",
    `--use-file-for-fake-audio-capture=${microphone}`,
  ]);
  onTestFinished(() => app.stop());
  const page = await app.signIn();
  const { bots } = await callApi(page, "GET", "/api/bots");
  const juno = bots.find(({ name }) => name === "Juno");
  await callApi(page, "POST", `/api/bots/${juno?.id}/channels/sonvik/connect`, { apiKey: KEY });
  await page.setViewportSize({ width: 390, height: 844 });
  await page.reload();
  await openPhoneChat(page, "Juno");
  const cards = page.getByRole("log").getByRole("button", { name: /^Live call with/ });
  await page.getByTestId("live-composer").click();
  const call = page.getByRole("dialog", { name: "Talk live with Juno" });
  await call.getByRole("button", { name: "Shrink the call" }).click();
  await goBack(page);
  await goBack(page);
  await openPhoneChat(page, "Milo");
  await page.getByTestId("live-bar").click();
  await call.getByText(/You said: \w+/).waitFor();
  await call.getByRole("button", { name: "End", exact: true }).click();
  await call.waitFor({ state: "detached" });
  await goBack(page);
  await goBack(page);
  await openPhoneChat(page, "Juno");
  await expect.poll(() => cards.count()).toBe(1);
});
