// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { guardUndoHistory } from "./guard-undo-history";

test("undo and redo stop at the text that was set programmatically", () => {
  const field = document.createElement("textarea");
  const step = (inputType: string, value: string) => {
    if (!field.dispatchEvent(new InputEvent("beforeinput", { inputType, cancelable: true }))) return field.value;
    field.value = value;
    field.dispatchEvent(new InputEvent("input", { inputType }));
    return value;
  };
  field.value = "own";
  guardUndoHistory(field).reset();
  expect([step("historyUndo", "foreign"), step("historyRedo", "foreign")]).toEqual(["own", "own"]);
  step("insertText", "own more");
  expect([step("historyUndo", "own"), step("historyUndo", "foreign")]).toEqual(["own", "own"]);
  expect([step("historyRedo", "own more"), step("historyRedo", "foreign")]).toEqual(["own more", "own more"]);
});
