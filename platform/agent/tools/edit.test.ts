import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { createTopLevelFolders, filesIn } from "../../computer/files/folder-files";
import { edit } from "./edit";
import { patch } from "./patch";
import { read } from "./read";
import type { ToolContext } from "./tool";
import { write } from "./write";

const folder = mkdtempSync(join(tmpdir(), "edit-"));
createTopLevelFolders(folder);
afterAll(() => rmSync(folder, { recursive: true }));

const files = filesIn(folder);
const context = { computer: { files }, allow: async () => {} } as unknown as ToolContext;

test("replaces text in UTF-8, and leaves a file in another encoding as it was", async () => {
  const input = { filePath: "/workspace/a.csv", oldString: "10", newString: "12" };
  await files.write("a.csv", "Käse;10");
  await edit.use(input, context);
  expect(String(await files.read("a.csv"))).toBe("Käse;12");

  const latin1 = Buffer.from("Käse;10", "latin1");
  await files.write("a.csv", latin1);
  await expect(edit.use(input, context)).rejects.toThrow("not in UTF-8");
  expect(await files.read("a.csv")).toEqual(latin1);
});

test("edits of the same file at once keep each other's changes", async () => {
  await files.write("list.txt", "one two three");
  const replace = (oldString: string, newString: string) =>
    edit.use({ filePath: "/workspace/list.txt", oldString, newString }, context);
  await Promise.all([replace("one", "1"), replace("two", "2"), replace("three", "3")]);
  expect(String(await files.read("list.txt"))).toBe("1 2 3");
});

test.each([
  { tool: write, input: { filePath: "/workspace/plan.txt", content: "Tea" } },
  { tool: patch, input: { files: { "new.txt": "Tea", "plan.txt": "Tea" } } },
])("$tool.name does not replace what the user saves while the permission request waits", async ({ tool, input }) => {
  const callDuring = (allow: () => Promise<void>) => tool.use(input, { ...context, allow });
  for (const before of ["Milk", undefined]) {
    if (before === undefined) await files.remove("plan.txt");
    else await files.write("plan.txt", before);
    await expect(callDuring(() => files.write("plan.txt", "Milk, bread"))).rejects.toThrow("plan.txt has changed");
    expect(String(await files.read("plan.txt"))).toBe("Milk, bread");
    expect(await files.exists("new.txt")).toBe(false);
  }
  await callDuring(() => files.remove("plan.txt"));
  await callDuring(async () => {});
  expect(String(await files.read("plan.txt"))).toBe("Tea");
});

test.each([
  { kind: "a CSV file from Excel", bytes: Buffer.from("Käse;10 \x80", "latin1"), text: "Käse;10 €" },
  { kind: "a UTF-16 file", bytes: Buffer.from("\uFEFFKäse", "utf16le"), text: "Käse" },
  { kind: "a log with backspaces", bytes: Buffer.from("9%\b\b10%"), text: "9%\b\b10%" },
  { kind: "a program", bytes: Buffer.from([0x7f, 0x45, 0x4c, 0x46, 0, 0xe4]) },
])("reads $kind unless it is binary", async ({ bytes, text }) => {
  await files.write("a", bytes);
  const reading = read.use({ filePath: "/workspace/a" }, context);
  if (text === undefined) await expect(reading).rejects.toThrow("no text file");
  else expect((await reading).output).toBe(`<file>\n00001| ${text}\n</file>`);
});
