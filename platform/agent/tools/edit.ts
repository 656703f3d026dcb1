import { isUtf8 } from "node:buffer";
import { z } from "zod";
import type { ComputerFiles } from "../../computer/computer";
import { keyedQueue } from "../../server/keyed-queue";
import { shortPath } from "./paths";
import { defineTool } from "./tool";
import { MAX_UNDO_BYTES } from "./write";

const inputs = z.object({
  filePath: z.string().min(1),
  oldString: z.string().min(1),
  newString: z.string(),
  replaceAll: z.boolean().optional(),
});

/** Runs edits of the same file one after another: parallel steps would otherwise overwrite each other's changes. */
const inTurn = keyedQueue();

export const edit = defineTool("edit", inputs, async (input, { computer, allow }) => {
  const path = shortPath(input.filePath);
  await allow("edit", path);
  return inTurn(`${computer.id} ${path}`, () => replaceText(input, computer.files));
});

async function replaceText(
  { filePath, oldString, newString, replaceAll }: z.infer<typeof inputs>,
  files: ComputerFiles,
) {
  const bytes = await files.read(filePath);
  // Reading another encoding as UTF-8 would corrupt every non-ASCII character in the file.
  if (!isUtf8(bytes)) throw new Error(`${shortPath(filePath)} is not in UTF-8, so it was left unchanged`);
  const pieces = bytes.toString("utf8").split(oldString);
  const places = pieces.length - 1;
  if (places === 0) throw new Error(`${shortPath(filePath)} doesn't contain that text`);
  if (places > 1 && !replaceAll) throw new Error(`${shortPath(filePath)} contains that text ${places} times`);
  await files.write(filePath, pieces.join(newString));
  return {
    output: `Changed ${places === 1 ? "1 place" : `${places} places`} in ${shortPath(filePath)}`,
    // Keep the previous content for undo. Replacing the new text everywhere would also change places that contained it
    // before.
    ...(replaceAll && bytes.length <= MAX_UNDO_BYTES && { metadata: { before: bytes.toString("utf8") } }),
  };
}
