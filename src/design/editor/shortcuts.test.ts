// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { fitPage, zoomToActualSize, zoomToSelection } from "../actions/viewport";
import { openTestDesign } from "../test-design";
import { findShortcut } from "./shortcuts";

test.each([
  { layout: "US", key: "!", code: "Digit1", shiftKey: true, run: fitPage },
  { layout: "French", key: "1", code: "Digit1", shiftKey: true, run: fitPage },
  { layout: "German", key: '"', code: "Digit2", shiftKey: true, run: zoomToSelection },
  { layout: "French", key: "à", code: "Digit0", ctrlKey: true, run: zoomToActualSize },
  { layout: "number pad", key: "0", code: "Numpad0", ctrlKey: true, run: zoomToActualSize },
])("the zoom shortcut on $code works with the $layout keys", async ({ run, ...press }) => {
  const { session } = await openTestDesign({});
  expect(findShortcut(session, new KeyboardEvent("keydown", press))?.run).toBe(run);
});
