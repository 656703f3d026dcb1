import { isUtf8 } from "node:buffer";
import { decodeText } from "@shared/values/decode-text";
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
    // `decodeText` takes a file with control characters for a binary one, but logs contain them.
    const text = isUtf8(bytes) && !bytes.includes(0) ? bytes.toString("utf8") : decodeText(bytes);
    if (text === undefined) throw new Error(`${shortPath(filePath)} is no text file`);
    const lines = text.replace(/\n$/, "").split("\n");
    const numbered = lines.map((line, index) => `${String(index + 1).padStart(5, "0")}| ${line}`);
    return { output: `<file>\n${numbered.join("\n")}\n</file>` };
  },
);
