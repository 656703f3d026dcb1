import { afterAll, expect, test } from "vitest";
import { startComputers } from "../../computer/start-for-tests";
import { glob } from "./glob";
import { grep } from "./grep";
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

test("text is also found in lines that are not in UTF-8", async () => {
  await computer.files.write("table.csv", Buffer.from("Käse;10", "latin1"));
  const context: Partial<ToolContext> = { computer };
  for (const pattern of ["10", "Käse"]) {
    const { output } = await grep.use({ pattern }, context as ToolContext);
    expect(output).toMatch(/^table\.csv:1:K.+se;10$/);
  }
});
