import { afterAll, expect, test } from "vitest";
import { startComputers } from "../../computer/start-for-tests";
import { glob } from "./glob";
import type { ToolContext } from "./tool";

const service = await startComputers();
const computer = service.computers.create("ada");
afterAll(() => service.stop());
for (const path of ["a.md", "amd", "docs/b.md", "docs/old/c.txt", "node_modules/d.md"]) {
  await computer.files.write(path, "");
}

test.each([
  ["*.md", "/workspace/a.md\n/workspace/docs/b.md"],
  ["docs/*", "/workspace/docs/b.md"],
  ["docs/**/*.{md,txt}", "/workspace/docs/b.md\n/workspace/docs/old/c.txt"],
  ["'; ls #", "No files found"],
])("finds %s", async (pattern, output) => {
  const context: Partial<ToolContext> = { computer };
  expect(await glob.use({ pattern }, context as ToolContext)).toEqual({ output });
});
