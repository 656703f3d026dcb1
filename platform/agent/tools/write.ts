import { isUtf8 } from "node:buffer";
import { z } from "zod";
import { allowOverwrite } from "./allow-overwrite";
import { shortPath } from "./paths";
import { defineTool } from "./tool";

/** The size up to which a file's previous content is kept, so that a change can be undone. */
export const MAX_UNDO_BYTES = 65_536;

const inputs = z.object({ filePath: z.string().min(1), content: z.string() });

export const write = defineTool("write", inputs, async ({ filePath, content }, context) => {
  const { computer } = context;
  await allowOverwrite(context, [shortPath(filePath)]);
  const before = (await computer.files.exists(filePath)) ? await computer.files.read(filePath) : null;
  await computer.files.write(filePath, content);
  // The previous content goes into the metadata so that the write can be undone.
  const canUndo = before === null || (before.length <= MAX_UNDO_BYTES && isUtf8(before));
  return {
    output: `Wrote ${shortPath(filePath)} (${Buffer.byteLength(content)} bytes)`,
    ...(canUndo && { metadata: { before: before?.toString("utf8") ?? null } }),
  };
});
