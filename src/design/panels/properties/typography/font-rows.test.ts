import { expect, test } from "vitest";
import { fontRows, rowForText } from "./font-rows";

test.each([
  ["Rob", ["Rob", "Roboto", "Roboto Flex", "Roboto Mono"]],
  ["roboto mono", ["Roboto Mono"]],
  ["geo", ["geo", "Georgia"]],
  ["ant", ["ant", "Anton", "Cormorant Garamond"]],
])("typing %s lists %j", (text, names) => {
  expect(fontRows(text, "Lora").map(({ name }) => name)).toEqual(names);
});

test.each([
  ["lor", "Lora"],
  ["inter", "Inter"],
  ["Nowhere Sans", "Nowhere Sans"],
])("Enter after %s takes %s", (text, name) => {
  const rows = fontRows(text, "Roboto");
  expect(rows[rowForText(rows, text)]?.name).toBe(name);
});

test("the current font does not filter the list", () => expect(fontRows("Lora", "Lora")).toHaveLength(79 + 12));
