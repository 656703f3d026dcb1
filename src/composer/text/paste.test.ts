// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { interceptPaste } from "./paste";

const CELLS = "<style>td{}</style><table><tr><td>1</td><td>2</td></tr></table>";

test.each([
  { copied: "cells of a spreadsheet", text: "1\t2", html: CELLS, isImage: false },
  { copied: "cells without HTML", text: "1\t2", html: "", isImage: false },
  { copied: "a picture of a website", text: "", html: '<img src="a.png">', isImage: true },
  { copied: "a picture file", text: "a.png", html: "", isImage: true },
])("pasting $copied, which come with a picture, attaches it: $isImage", ({ text, html, isImage }) => {
  const clipboard = new DataTransfer();
  clipboard.items.add(new File(["x"], "a.png", { type: "image/png" }));
  clipboard.setData("text/plain", text);
  clipboard.setData("text/html", html);
  const showError = vi.fn();
  const field = document.createElement("textarea");
  const target = { field, draftId: "d", imagesError: "No images", threads: [], ownerId: "b", showError };
  expect(interceptPaste(clipboard, target)).toBe(isImage);
  expect(showError).toHaveBeenCalledTimes(isImage ? 1 : 0);
});
