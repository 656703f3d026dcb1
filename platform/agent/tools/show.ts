import { z } from "zod";
import { shortPath } from "./paths";
import { defineTool } from "./tool";

const inputs = z.union([
  z.looseObject({ type: z.literal("html"), content: z.string().min(1), title: z.string().optional() }),
  z.looseObject({ path: z.string().min(1) }),
  z.looseObject({ url: z.string().min(1) }),
]);

/** Shows the user a live page, a file on the computer or a URL. */
export const show = defineTool("show", inputs, async (input, { computer, settings }) => {
  if ("content" in input) {
    if (!settings.showsPages) throw new Error("This bot may not show live pages");
    return { output: `Shown: ${input.title ?? "a page"}` };
  }
  if ("url" in input) return { output: `Shown: ${input.url}` };
  const path = String(input.path);
  if (!(await computer.files.exists(path))) throw new Error(`There is no ${shortPath(path)}`);
  return { output: `Shown: ${shortPath(path)}` };
});
