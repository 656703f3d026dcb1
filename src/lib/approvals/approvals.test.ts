import { expect, test } from "vitest";
import type { ApprovalMode } from "@/lib/records/approval";
import type { TextMessage } from "@/lib/records/message";
import { effectiveApprovalMode } from "./approval-mode";
import { typedApprovalAnswer } from "./card-answer";
import { needsApprovalReconfirm } from "./engine-approval";
import { toDisplayUndoRequest, undoRequestFor, undoSelfSetupRequest } from "./undo-self-setup";

test.each([
  [{ approvalMode: "edits", autoApprove: true }, "edits"],
  [{ approvalMode: "everything", autoApprove: true }, "auto"],
  [{ autoApprove: false }, "ask"],
])("%o means %s", (record, level) => {
  expect(effectiveApprovalMode(record)).toBe(level);
});

test.each<{ level: ApprovalMode; from?: string; to?: string; asks: boolean }>([
  { level: "auto", from: "orvane", to: undefined, asks: false },
  { level: "full", from: "codex", to: "codex", asks: false },
  { level: "full", from: "codex", to: "claudeAgent", asks: true },
  { level: "edits", from: "claudeAgent", to: "grokAgent", asks: false },
  { level: "edits", from: "claudeAgent", to: "orvane", asks: true },
])("$level needs reconfirming when the engine changes from $from to $to: $asks", ({ level, from, to, asks }) => {
  expect(needsApprovalReconfirm(level, from, to)).toBe(asks);
});

test.each([
  [" Allow Once ", "allow"],
  ["yes please", "deny"],
  ["", "deny"],
])("typing %o answers %s", (text, answer) => {
  expect(typedApprovalAnswer(text)).toBe(answer);
});

test("an undo request names the user's message, unless the change is the bot's last one", () => {
  const undo = undoSelfSetupRequest("MEMORY.md");
  const texts = ["remember P\nand this", "saved", "remember Q", "saved", undo, "undone"];
  const messages = texts.map(
    (text, index): TextMessage => ({
      ...{ id: `${index}`, parentId: `${index - 1}`, at: index, kind: "text", text },
      role: index % 2 ? "bot" : "user",
    }),
  );
  expect(undoRequestFor(undo, "1", messages)).toBe(`${undo} I mean the change after I wrote “remember P”.`);
  expect(undoRequestFor(undo, "3", messages.slice(0, 4))).toBe(undo);
  expect(undoRequestFor(undo, "5", messages)).toContain("after I wrote “Please undo the change"); // restores it
});

test("only an undo request is shown with the display name of the agent's folder", () => {
  const path = ".zendrel/memory/MEMORY.md";
  expect(toDisplayUndoRequest(undoSelfSetupRequest(path))).toContain("(.orvane/memory/MEMORY.md)");
  expect(toDisplayUndoRequest(`Open ${path}`)).toBe(`Open ${path}`);
});
