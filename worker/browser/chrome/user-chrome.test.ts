import { readFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import type { ExtensionRequest } from "@shared/this-pc/chrome-extension";
import { expect, onTestFinished, test, vi } from "vitest";
import { encodeFrame, frameReader } from "../../chrome-host/frames";
import { testTools } from "../../tools/context-for-tests";
import { UserChrome } from "./user-chrome";

test("a bot is told that the user has not yet allowed it to use their browser, and asks only once, whichever tab they open meanwhile", async () => {
  const { context, sent, stop } = testTools();
  const chrome = new UserChrome(context, { answerTimeoutMs: 50 });
  await chrome.listen();
  const bridge = JSON.parse(
    readFileSync(join(context.settings.start?.profileRoot ?? "", "chrome-bridge.json"), "utf8"),
  );
  const extension = connect(bridge.pipe);
  onTestFinished(async () => {
    extension.destroy();
    chrome.close();
    await stop();
  });
  const respond = frameReader((message) => {
    const { id, type } = message as ExtensionRequest & { readonly id: number };
    const tab = { tabId: id, targetInfo: { targetId: "t", url: `https://site-${id}.example/` } };
    extension.write(encodeFrame({ type: "response", id, result: type === "take" ? tab : {} }));
  });
  extension.on("data", respond);
  extension.write(encodeFrame({ token: bridge.token }));
  extension.write(encodeFrame({ type: "hello", version: "1.0.0", userAgent: "" }));
  await vi.waitFor(() => expect(sent).toContainEqual({ type: "chrome", connected: true, version: "1.0.0" }));

  const takeTab = () => chrome.takeTab("thread-1", new AbortController().signal);
  await expect(takeTab()).rejects.toMatchObject({ code: "NO_ANSWER" });
  await expect(takeTab()).rejects.toMatchObject({ code: "NO_ANSWER" });
  expect(sent.filter(({ type }) => type === "user-tab-request")).toHaveLength(1);
});
