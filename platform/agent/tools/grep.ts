import { z } from "zod";
import { shellWord } from "./paths";
import { defineTool } from "./tool";

const inputs = z.object({ pattern: z.string().min(1), path: z.string().default(".") });

/** Searches all text files below a folder for a literal string. */
export const grep = defineTool("grep", inputs, async ({ pattern, path }, { computer, signal }) => {
  const excludeFlags = "--exclude-dir=.git --exclude-dir=node_modules";
  // In the C locale, grep also searches the lines that are not in UTF-8, such as those of a CSV file from Excel.
  const command = `LC_ALL=C grep -rnIF ${excludeFlags} -e ${shellWord(pattern)} -- ${shellWord(path)}`;
  const { exitCode, output } = await computer.run(command, { signal });
  if (exitCode === 1) return { output: "Nothing found" };
  if (exitCode !== 0) throw new Error(output.trim() || "The search broke off");
  return { output: output.replace(/^\.\//gm, "").trimEnd() };
});
