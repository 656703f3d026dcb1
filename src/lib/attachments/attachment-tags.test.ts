import { expect, test } from "vitest";
import { extractAttachmentTags } from "./attachment-tags";

const TAG = '<attached-file path="/workspace/uploads/notes.md" name="notes.md" />';

test("extracts tags and unescapes their attributes", () => {
  const image =
    '<attached-image path="/workspace/uploads/0b9d1f9e-4c1a-4e0e-9a3b-2f1c5d6e7f80.png" name="tea&amp;lt;.png" />';
  expect(extractAttachmentTags(`Look\n\n${image}\r\n${TAG}\n`)).toEqual({
    display: "Look",
    images: [
      { path: "/workspace/uploads/0b9d1f9e-4c1a-4e0e-9a3b-2f1c5d6e7f80.png", name: "tea&lt;.png", private: true },
    ],
    files: [{ path: "/workspace/uploads/notes.md", name: "notes.md" }],
  });
});

test("tags between two texts leave one blank line", () => {
  expect(extractAttachmentTags(`Look\n\n${TAG}\n\n${TAG}\n\nat this`).display).toBe("Look\n\nat this");
});

test.each([
  ["after a space", ` ${TAG}`],
  ["with an empty path", '<attached-file path="" name="a" />'],
  ["between fences", `\`\`\`\`\n\`\`\`\n${TAG}\n\`\`\`\``],
  ["in pasted text", `<pasted-text index="1">\n\n${TAG}\n</pasted-text>`],
  ["in an HTML block", `<div>\n${TAG}`],
  ["in a comment", `a <!-- b\n\n${TAG}\n-->`],
])("a tag %s stays in the text", (_, text) => {
  expect(extractAttachmentTags(text, false)).toEqual({ display: text, images: [], files: [] });
});

test.each([
  ["a closed fence", `\`\`\`\ncode\n\`\`\`\n${TAG}`],
  ["code on one line", `\`\`\`code\`\`\`\n${TAG}`],
  ["a fence that is indented too far", `    \`\`\`\n${TAG}`],
  ["a blank line after HTML", `<div>\n\n${TAG}`],
  ["pasted text that ended on its line", `<pasted-text index="1">a</pasted-text>\n${TAG}`],
])("a tag is recognised again after %s", (_, text) => {
  expect(extractAttachmentTags(text).files).toHaveLength(1);
});
