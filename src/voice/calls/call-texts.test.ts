import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { threadCallInstructions } from "./call-instructions";
import { createInstructionThrottle } from "./instruction-throttle";
import { toSpokenText } from "./screen/spoken-text";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test("instructions quote the thread's last messages and stay within their limit", () => {
  const messages = Array.from({ length: 40 }, (_, index): ChatMessage => {
    const row = { id: `m${index}`, at: index, kind: "text" } as const;
    return index % 2
      ? { ...row, role: "bot", text: " " }
      : { ...row, role: "user", text: `word ${index}\n${"x".repeat(700)}` };
  });
  const bot = { botName: "Juno", title: "", soul: "", messages };
  const lines = threadCallInstructions(bot).split("\n");
  expect(lines[0]).toMatch(/^You are Juno, talking live .* speak in the first person as Juno\.$/);
  const quoted = lines.filter((line) => line.startsWith("- Person: "));
  expect([quoted.length, quoted[0]?.slice(0, 18), quoted.at(-1)?.length]).toEqual([16, "- Person: word 8 x", 611]);
  expect(threadCallInstructions({ ...bot, messages: [] })).not.toContain("The conversation");
  expect(threadCallInstructions({ ...bot, title: "z".repeat(2000), soul: "y ".repeat(9000) })).toHaveLength(15_500);
});

test("new instructions are applied once they hold still, and not too often", async () => {
  let wanted = "A";
  const apply = vi.fn(() => Promise.resolve());
  const throttle = createInstructionThrottle("A", () => wanted, apply);
  for (const next of ["A", "B", "A"]) {
    wanted = next;
    throttle.scheduleUpdate();
  }
  await vi.advanceTimersByTimeAsync(20_000);
  expect(apply).not.toHaveBeenCalled();

  for (const next of ["B", "C"]) {
    wanted = next;
    throttle.scheduleUpdate();
    await vi.advanceTimersByTimeAsync(4200);
  }
  expect(apply.mock.calls).toEqual([["B"]]);
  await vi.advanceTimersByTimeAsync(600);
  expect(apply.mock.calls).toEqual([["B"], ["C"]]);
  wanted = "D";
  throttle.scheduleUpdate();
  throttle.dispose();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(apply).toHaveBeenCalledTimes(2);
});

test("captions are plain, and a long one ends at a sentence", () => {
  const markdown = "# Title\n**Use** `npm` and [docs](http://x/y_(z)) ![chart](y)\n```js\ncode\n```";
  expect(toSpokenText(markdown)).toBe("Title Use npm and docs (code in the chat)");
  const twoSentences = (end: number) => `${"a".repeat(end)}. ${"b".repeat(698 - end)}`;
  expect(toSpokenText(twoSentences(400))).toBe(`${"a".repeat(400)}. The rest is in the chat.`);
  expect(toSpokenText(twoSentences(200))).toHaveLength(600 + " The rest is in the chat.".length);
});
