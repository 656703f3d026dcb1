import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { detectPreviewTargets, parsePreviewTarget, previewTargetLabel } from "./preview-target";

test.each([
  [" 3000 ", "localhost:3000"],
  ["3000/my docs", "localhost:3000/my docs"],
  ["localhost:5173/app?x=1", "localhost:5173/app?x=1"],
  ["HTTP://127.0.0.1:8080/", "localhost:8080"],
  ["0.0.0.0:80", "localhost:80"],
  ...["", "8", "00", "65536", "300000", "example.com:3000", "localhost:3000/a b"].map((text) => [text, undefined]),
])("%j is read as %s", (text = "", label) => {
  const target = parsePreviewTarget(text);
  expect(target && previewTargetLabel(target)).toBe(label);
});

test("each served port is offered once, with its newest page first", () => {
  const messageWithPreview = (label: string) =>
    ({ kind: "activity", tool: { preview: { url: "", label } } }) as ChatMessage;
  const targets = detectPreviewTargets(
    ["localhost:3000/old", "localhost:5173", "localhost:3000/new"].map(messageWithPreview),
  );
  expect(targets.map(previewTargetLabel)).toEqual(["localhost:3000/new", "localhost:5173"]);
});
