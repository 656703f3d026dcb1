// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { guardUndoHistory } from "./guard-undo-history";

test("undo and redo stop at the text that was set programmatically", () => {
  const field = document.createElement("textarea");
  const applyInput = (inputType: string, value: string) => {
    if (!field.dispatchEvent(new InputEvent("beforeinput", { inputType, cancelable: true }))) return field.value;
    field.value = value;
    field.dispatchEvent(new InputEvent("input", { inputType }));
    return value;
  };
  field.value = "own";
  guardUndoHistory(field).reset();
  expect([applyInput("historyUndo", "foreign"), applyInput("historyRedo", "foreign")]).toEqual(["own", "own"]);
  applyInput("insertText", "own more");
  expect([applyInput("historyUndo", "own"), applyInput("historyUndo", "foreign")]).toEqual(["own", "own"]);
  expect([applyInput("historyRedo", "own more"), applyInput("historyRedo", "foreign")]).toEqual([
    "own more",
    "own more",
  ]);
});
