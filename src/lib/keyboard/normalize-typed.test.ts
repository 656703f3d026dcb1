// @vitest-environment happy-dom
import { toRoomSlug } from "@shared/rooms/room-slug";
import { expect, test } from "vitest";
import { normalizeTyped } from "./normalize-typed";

test.each([
  { typed: "launch-Q|plan", text: "launch-q|plan" },
  { typed: "launch! |plan", text: "launch-|plan" },
  { typed: "launch plan|", text: "launch-plan|" },
])("“$typed” becomes “$text”, with the caret behind the typed letter", ({ typed, text }) => {
  const field = document.createElement("input");
  field.value = typed.replace("|", "");
  field.setSelectionRange(typed.indexOf("|"), typed.indexOf("|"));
  const normalized = normalizeTyped(field, toRoomSlug);
  const caret = field.selectionStart ?? -1;
  expect(`${normalized.slice(0, caret)}|${normalized.slice(caret)}`).toBe(text);
  expect(field.value).toBe(normalized);
});
