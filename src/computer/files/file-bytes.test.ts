import { encodeBase64 } from "@shared/values/base64";
import { expect, test } from "vitest";
import { chooseViewer } from "./choose-viewer";
import { withText } from "./file-bytes";

test.each([
  ["notes.txt", [0x63, 0x61, 0x66, 0xe9], "source", "café"],
  ["notes.txt", [0xff, 0xfe, 0x68, 0, 0x69, 0], "source", "hi"],
  ["prices.csv", [0x61, 0x3b, 0xe9], "sheet", "a;é"],
  ["run.sh", [0x6c, 0x73], "source", "ls"],
  ["tool", [0x7f, 0x45, 0x4c, 0x46, 0, 1], "none", undefined],
  ["paper.pdf", [0x25, 0x50, 0x44, 0x46], "pdf", undefined],
])("%s with the bytes %j is shown as %s", (path, bytes, viewer, text) => {
  const file = withText({ path, type: "binary", encoding: "base64", content: encodeBase64(new Uint8Array(bytes)) });
  expect(chooseViewer(file)).toBe(viewer);
  if (text !== undefined) expect(file.content).toBe(text);
});
