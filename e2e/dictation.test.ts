import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { signInWithCode } from "./app";
import { messageText, waitUntilIdle } from "./conversation";
import { type Desktop, openDesktop } from "./desktop";
import { canShowWindows } from "./display";
import { appendSound, canSpeak, expectMicrophoneReleased, speakInto, waitUntilHeard, watchMicrophone } from "./speech";

const SENTENCE = "please write a short summary of the meeting";

describe.skipIf(!canShowWindows || !canSpeak)("speaking instead of typing", () => {
  const microphone = join(mkdtempSync(join(tmpdir(), "orvane-speech-")), "microphone.wav");
  let desktop: Desktop;
  let page: Page;
  let field: Locator;
  let platform: string;
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  const setFaults = (faults: object) => fetch(`${platform}/faults`, { method: "POST", body: JSON.stringify(faults) });

  async function openBot(name: "Juno" | "Milo"): Promise<void> {
    await page.locator("[data-sidebar-bot-row]").filter({ hasText: name }).click();
    await page.getByRole("textbox", { name: `Message ${name}` }).waitFor();
  }

  beforeAll(async () => {
    speakInto(microphone, SENTENCE);
    desktop = await openDesktop(undefined, microphone);
    const app = await desktop.start();
    page = await app.page();
    const [, email = "", outbox = ""] = /sign in as (\S+), mail: (\S+)\)/.exec(app.output()) ?? [];
    await signInWithCode(page, email, outbox);
    field = page.getByRole("textbox", { name: /^Message / });
    await field.waitFor();
    platform = new URL(outbox).origin;
    await watchMicrophone(page);
  });
  afterEach(() => setFaults({}));
  afterAll(() => desktop?.stop());

  test("a dictated sentence follows what was typed meanwhile, and nothing is sent", async () => {
    const length = speakInto(microphone, SENTENCE);
    await button("Start dictation").click();
    await field.pressSequentially("Ada,");
    await waitUntilHeard(page, length);
    await field.press("Enter");
    await expect.poll(() => field.inputValue()).toBe(`Ada, ${SENTENCE}`);
    expect(await page.getByRole("log").getByText("Ada,").count()).toBe(0);
    await expectMicrophoneReleased(page);
  });

  test("a voice message shows its words and plays, also after a reload, and the bot follows it", async () => {
    await field.fill("");
    const length = speakInto(microphone, "show me what's on your computer");
    await button("Record a voice message").click();
    await waitUntilHeard(page, length);
    await expectAccessible(page);
    await button("Send voice message").click();
    await page.keyboard.type("And thank you"); // The spaces must not start further recordings.
    expect(await field.inputValue()).toBe("And thank you");
    await field.fill("");
    await messageText(page, "🎤 show me what's on your computer").waitFor();
    await page.getByRole("log").getByText("my workspace").waitFor();
    await waitUntilIdle(page);
    await expectMicrophoneReleased(page);

    await page.reload();
    await messageText(page, "🎤 show me what's on your computer").waitFor();
    await button("Play recording").click();
    await button("Pause").waitFor();
    await watchMicrophone(page);
  });

  test("a held press sends on release, and Escape discards", async () => {
    const length = speakInto(microphone, "list your skills");
    await button("Record a voice message").hover();
    await page.mouse.down();
    await waitUntilHeard(page, length);
    await page.mouse.up();
    await messageText(page, "🎤 list your skills").waitFor();
    await waitUntilIdle(page);

    const messages = await page.getByRole("article").count();
    await page.keyboard.press("Control+Shift+D");
    await button("Send voice message").waitFor();
    await page.keyboard.press("Escape");
    await button("Record a voice message").waitFor();
    await expectMicrophoneReleased(page);
    expect(await page.getByRole("article").count()).toBe(messages);

    // An approval that is requested meanwhile disables the input, but not the keys that end the recording.
    await page.keyboard.press("Control+Shift+D");
    await button("Send voice message").waitFor();
    await field.fill("delete `old.txt`");
    await field.press("Enter");
    await button("Deny").waitFor();
    await page.keyboard.press("Escape");
    await button("Send voice message").waitFor({ state: "detached" });
    await expectMicrophoneReleased(page);
    await button("Deny").click();
    await waitUntilIdle(page);
  });

  test("what was said while the platform is down is kept", async () => {
    await openBot("Milo"); // The bot's first message also creates its thread.
    const length = speakInto(microphone, "list your skills");
    await setFaults({ refuse: { "/v1/transcription": 503, "/v1/projects": 503 } });
    await button("Record a voice message").click();
    await waitUntilHeard(page, length);
    await page.keyboard.press("Enter");
    const unsent = page.getByText("Not sent: “🎤 Voice message (no transcript)”");
    await unsent.waitFor();

    await button("Start dictation").click();
    await waitUntilHeard(page, length);
    await field.press("Escape");
    await page.getByText("Couldn't turn that recording into text: Refused on purpose").waitFor();
    await page.getByText("dictation.webm").waitFor();
    await setFaults({});
    await button("Remove file").click();
    await button("Retry").click();
    await messageText(page, "🎤 Voice message (no transcript)").waitFor();
    await waitUntilIdle(page);
    await expectMicrophoneReleased(page);
  });

  test("a dictation that is left, or whose microphone is unplugged, reaches its own thread", async () => {
    const length = speakInto(microphone, SENTENCE);
    await button("Start dictation").click();
    await waitUntilHeard(page, length);
    await openBot("Juno");
    expect(await field.inputValue()).toBe("");
    await openBot("Milo");
    await expect.poll(() => field.inputValue()).toBe(SENTENCE);
    await expectMicrophoneReleased(page);

    await field.fill("");
    await button("Start dictation").click();
    await waitUntilHeard(page, length);
    await page.evaluate(() => window.listening.tracks.at(-1)?.dispatchEvent(new Event("ended")));
    await expect.poll(() => field.inputValue()).toBe(SENTENCE);
    await expectMicrophoneReleased(page);
    await field.fill("");
  });

  test("a meeting that ended because its chat was left is announced, and leads back to its thread", async () => {
    await openBot("Milo");
    const length = speakInto(microphone, SENTENCE);
    await button("Record a meeting").click();
    await waitUntilHeard(page, length);
    await button("Tools").hover();
    await page.getByRole("menuitem", { name: "Automations" }).click();
    await button("Open the conversation with Milo").click();
    await expect.poll(() => field.inputValue()).toContain(SENTENCE);
    await expectMicrophoneReleased(page);
    await field.fill("");
  });

  test("a meeting whose page was reloaded is written up", async () => {
    await openBot("Milo");
    const length = speakInto(microphone, SENTENCE);
    await button("Record a meeting").click();
    await waitUntilHeard(page, length + 2000); // The recording is stored once a second.
    page.once("dialog", (dialog) => dialog.accept()); // The app asks before it ends the recording.
    await page.reload();
    await expect.poll(() => field.inputValue()).toContain(SENTENCE);
    await button("Record a meeting").waitFor();
    await page.reload();
    await expect.poll(() => field.inputValue()).toContain(SENTENCE);
    expect((await field.inputValue()).split(SENTENCE)).toHaveLength(2); // The sentence occurs exactly once.
    await watchMicrophone(page);
    await field.fill("");
  });

  test("a meeting of two pieces becomes a request for notes in the shown thread", async () => {
    await openBot("Milo");
    await page.clock.install();
    const first = speakInto(microphone, "we decided to open the house in june");
    const later = join(desktop.home, "later.wav");
    // The pause leaves time to advance the clock before the second sentence, even on a busy machine.
    speakInto(later, "peter wants to call the builder on monday", 15_000);
    const both = appendSound(microphone, later);
    await button("Record a meeting").click();
    await button("Stop recording the meeting").waitFor();
    await openBot("Juno"); // The recording continues.
    await waitUntilHeard(page, first);
    const beginsAt = Date.now() - first;
    await page.clock.fastForward("04:00");
    await page.waitForFunction(
      () => window.listening.tracks.filter(({ readyState }) => readyState === "live").length === 1,
    );
    await expect.poll(() => Date.now() - beginsAt).toBeGreaterThan(both + 1000);
    await field.pressSequentially("Thank ");
    await button("Stop recording the meeting").click();
    await expect
      .poll(() => field.inputValue())
      .toMatch(
        /4-minute meeting.*<transcript>\n.*open the house in june\n\n.*call the builder on monday\n<\/transcript>$/s,
      );
    await page.keyboard.type("Peter"); // The request must not have moved the caret.
    expect(await field.inputValue()).toMatch(/^Thank Peter\n\n/);
    await expectMicrophoneReleased(page);
    await field.press("Enter");
    await page.getByRole("log").getByText("Should any of this go to anyone?").waitFor();
  });
});
