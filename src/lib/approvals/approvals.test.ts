import { expect, test } from "vitest";
import type { ApprovalMode } from "@/lib/records/approval";
import { effectiveApprovalMode } from "./approval-mode";
import { typedApprovalAnswer } from "./card-answer";
import { needsApprovalReconfirm } from "./engine-approval";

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
