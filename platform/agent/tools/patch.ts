import { z } from "zod";
import { allowOverwrite } from "./allow-overwrite";
import { absolutePath, shortPath } from "./paths";
import { defineTool } from "./tool";

const inputs = z.object({ files: z.record(z.string().min(1), z.string()) });

/** Overwrites several files under a single permission request. */
export const patch = defineTool("apply_patch", inputs, async ({ files }, context) => {
  const paths = Object.keys(files);
  await allowOverwrite(context, paths);
  for (const [path, content] of Object.entries(files)) await context.computer.files.write(absolutePath(path), content);
  const title = paths.map(shortPath).join(", ");
  return { title, output: `Changed ${title}` };
});
