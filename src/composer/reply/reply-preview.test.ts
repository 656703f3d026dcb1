import { expect, test } from "vitest";
import { replyPreviewText } from "./reply-preview";

test.each([
  ['Look \n here\n\n<attached-image path="a.png" name="a" />', "Look here [image]"],
  ["Done!\n[[confetti]]", "Done!"],
  ["a".repeat(160), "a".repeat(160)],
  [`${"a".repeat(158)} bc`, `${"a".repeat(158)}…`],
])("%j is quoted as %j", (text, preview) => {
  expect(replyPreviewText(text)).toBe(preview);
});
