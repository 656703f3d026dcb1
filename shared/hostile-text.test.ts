import { expect, test } from "vitest";
import { pageBody } from "./design/canvas-page/read-page";
import { parseMessage } from "./grammar/parse-message";
import { maskCodeRegions } from "./rooms/code-regions";
import { findRoomTokens } from "./rooms/mention-tokens";
import { composeWebhookPrompt, parseWebhookTask } from "./triggers/webhook-prompt";

const LENGTH = 400_000;
const many = (text: string) => text.repeat(LENGTH / text.length);

// A pattern that backtracks from every position would need minutes for each of these.
test.each<{ name: string; parse: () => unknown }>([
  {
    name: "a webhook's event",
    parse: () => composeWebhookPrompt("", { task: "", type: "", payload: `[${many(" ")}` }),
  },
  { name: "a webhook's message", parse: () => parseWebhookTask(many("[AUTHENTICATED WEBHOOK TASK]\n")) },
  { name: "a message of many requests", parse: () => parseMessage(many("say: a\n")) },
  { name: "a message of many lines", parse: () => parseMessage(many("a\n")) },
  { name: "a mention", parse: () => findRoomTokens(`@ada@a${many("-")}a`) },
  { name: "a code block", parse: () => maskCodeRegions(`${many("`")}\u2028a`) },
  { name: "a page", parse: () => pageBody(many("<body")) },
])("$name cannot stop its reader", ({ parse }) => {
  const start = performance.now();
  parse();
  expect(performance.now() - start).toBeLessThan(2000);
});
