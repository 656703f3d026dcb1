import { mkdtempSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { Conversation } from "./conversation";

test("a message of many parts is written once", () => {
  const folder = mkdtempSync(join(tmpdir(), "conversation-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const events: string[] = [];
  const listeners = { onReply() {}, onRevert() {} };
  const conversation = new Conversation(folder, "one", ({ type }) => events.push(type), listeners);
  const parts = Array.from({ length: 1000 }, () => ({ type: "text", text: "a" }) as const);
  expect(conversation.add({ role: "user" }, parts).parts).toHaveLength(1000);
  expect(events.slice(0, 2)).toEqual(["message.updated", "message.part.updated"]);
  expect(statSync(join(folder, "one.jsonl")).size).toBeLessThan(500_000);
});
