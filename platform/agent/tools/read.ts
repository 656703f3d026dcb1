import { isUtf8 } from "node:buffer";
import { z } from "zod";
import { shortPath } from "./paths";
import { defineTool } from "./tool";

/** Removes the line numbers from the output of `read`. */
export function fileTextOf(numbered: string): string {
  return numbered.replace(/^<file>\n|\n<\/file>$/g, "").replace(/^\d+\| /gm, "");
}

export const read = defineTool(
  "read",
  z.object({ filePath: z.string().min(1) }),
  async ({ filePath }, { computer }) => {
    const bytes = await computer.files.read(filePath);
    if (!isUtf8(bytes) || bytes.includes(0)) throw new Error(`${shortPath(filePath)} is no text file`);
    const lines = bytes.toString("utf8").replace(/\n$/, "").split("\n");
    const numbered = lines.map((line, index) => `${String(index + 1).padStart(5, "0")}| ${line}`);
    return { output: `<file>\n${numbered.join("\n")}\n</file>` };
  },
);
