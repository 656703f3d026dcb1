// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { isSendKey, SEND_KEYS } from "./send-key";

test.each([
  [{ key: "Enter" }, ["enter"]],
  [{ key: "Enter", shiftKey: true }, ["shift-enter"]],
  [{ key: "Enter", ctrlKey: true }, SEND_KEYS],
  [{ key: "Enter", metaKey: true, shiftKey: true }, SEND_KEYS],
  [{ key: "Enter", isComposing: true }, []],
  [{ key: "Enter", keyCode: 229 }, []],
  [{ key: "a", ctrlKey: true }, []],
])("%o sends under the settings %o", (press, chosen) => {
  expect(SEND_KEYS.filter((sendKey) => isSendKey(new KeyboardEvent("keydown", press), sendKey))).toEqual(chosen);
});
