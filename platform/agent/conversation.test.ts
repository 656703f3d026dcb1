import { mkdtempSync, rmSync, statSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { Conversation } from "./conversation";

function openConversation() {
  const folder = mkdtempSync(join(tmpdir(), "conversation-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const events: string[] = [];
  const listeners = { onReply() {}, onRevert() {} };
  const conversation = new Conversation(folder, "one", ({ type }) => events.push(type), listeners);
  return { conversation, events, file: join(folder, "one.jsonl") };
}

test("a message of many parts is written once", () => {
  const { conversation, events, file } = openConversation();
  const parts = Array.from({ length: 1000 }, () => ({ type: "text", text: "a" }) as const);
  expect(conversation.add({ role: "user" }, parts).parts).toHaveLength(1000);
  expect(events.slice(0, 2)).toEqual(["message.updated", "message.part.updated"]);
  expect(statSync(file).size).toBeLessThan(500_000);
});

test("a message that does not fit on the disk is not in the conversation", () => {
  const { conversation, events, file } = openConversation();
  symlinkSync("/dev/full", file);
  expect(() => conversation.add({ role: "user" }, [{ type: "text", text: "a" }])).toThrow("ENOSPC");
  expect([conversation.messages, events]).toEqual([[], []]);
});
