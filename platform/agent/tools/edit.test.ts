import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { createTopLevelFolders, filesIn } from "../../computer/files/folder-files";
import { edit } from "./edit";
import type { ToolContext } from "./tool";

const folder = mkdtempSync(join(tmpdir(), "edit-"));
createTopLevelFolders(folder);
afterAll(() => rmSync(folder, { recursive: true }));

test("replaces text in UTF-8, and leaves a file in another encoding as it was", async () => {
  const files = filesIn(folder);
  const context = { computer: { files }, allow: async () => {} } as unknown as ToolContext;
  const input = { filePath: "/workspace/a.csv", oldString: "10", newString: "12" };
  await files.write("a.csv", "Käse;10");
  await edit.use(input, context);
  expect(String(await files.read("a.csv"))).toBe("Käse;12");

  const latin1 = Buffer.from("Käse;10", "latin1");
  await files.write("a.csv", latin1);
  await expect(edit.use(input, context)).rejects.toThrow("not in UTF-8");
  expect(await files.read("a.csv")).toEqual(latin1);
});
