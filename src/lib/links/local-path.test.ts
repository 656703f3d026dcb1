import { expect, test } from "vitest";
import { canShowInFolder, referredPath } from "./local-path";

test.each([
  ["my%20report.csv#totals", "my report.csv"],
  ["a?.txt", "a?.txt"],
  ["Invoice #12.pdf", "Invoice #12.pdf"],
  ["C#/notes.md#L3", "C#/notes.md"],
  ["README#setup", "README"],
  ["report.html?x=1", "report.html"],
  ["100%.txt", "100%.txt"],
  ["src/app.ts:42:7", "src/app.ts"],
  ["app.ts:42-48", "app.ts"],
  ["infra/Dockerfile:3", "infra/Dockerfile"],
  ["C:\\app.ts:42", "C:\\app.ts"],
  ["file:///workspace/uploads/a%20b.png", "/workspace/uploads/a b.png"],
])("%s means %s", (address, path) => {
  expect(referredPath(address)).toBe(path);
});

test("only paths on the user's own computer can be shown in a folder", () => {
  const paths = ["C:\\a", "/home/a", "/Users/a", "/workspace/a", "a"];
  expect(paths.filter(canShowInFolder)).toEqual(["C:\\a", "/home/a", "/Users/a"]);
});
