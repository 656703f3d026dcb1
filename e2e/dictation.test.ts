import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { signInWithCode } from "./app";
import { type Desktop, openDesktop } from "./desktop";
import { canShowWindows } from "./display";
import { canSpeak, expectMicrophoneReleased, speakInto, waitUntilHeard, watchMicrophone } from "./speech";

const SENTENCE = "please write a short summary of the meeting";

describe.skipIf(!canShowWindows || !canSpeak)("speaking instead of typing", () => {
  const microphone = join(mkdtempSync(join(tmpdir(), "orvane-speech-")), "microphone.wav");
  let desktop: Desktop;
  let page: Page;
  let field: Locator;
  const button = (name: string) => page.getByRole("button", { name, exact: true });

  beforeAll(async () => {
    speakInto(microphone, SENTENCE);
    desktop = await openDesktop(undefined, microphone);
    const app = await desktop.start();
    page = await app.page();
    const [, email = "", outbox = ""] = /sign in as (\S+), mail: (\S+)\)/.exec(app.output()) ?? [];
    await signInWithCode(page, email, outbox);
    field = page.getByRole("textbox", { name: /^Message / });
    await field.waitFor();
    await watchMicrophone(page);
  });
  afterAll(() => desktop?.stop());

  test("a dictated sentence follows what was typed meanwhile, and nothing is sent", async () => {
    const length = speakInto(microphone, SENTENCE);
    await button("Start dictation").click();
    await field.pressSequentially("Ada,");
    await waitUntilHeard(page, length);
    await field.press("Enter");
    await expect.poll(() => field.inputValue(), { timeout: 30_000 }).toBe(`Ada, ${SENTENCE}`);
    expect(await page.getByRole("log").getByText("Ada,").count()).toBe(0);
    await expectMicrophoneReleased(page);
  });
});
