import { z } from "zod";
import { shellWord } from "./paths";
import { defineTool } from "./tool";

const inputs = z.object({ pattern: z.string().min(1), path: z.string().default(".") });

/** Searches all text files below a folder for a literal string. */
export const grep = defineTool("grep", inputs, async ({ pattern, path }, { computer, signal }) => {
  const excludeFlags = "--exclude-dir=.git --exclude-dir=node_modules";
  const patterns = [shellWord(pattern), ...westernWord(pattern)].map((word) => `-e ${word}`).join(" ");
  // In the C locale, grep also searches the lines that are not in UTF-8, such as those of a CSV file from Excel.
  const command = `LC_ALL=C grep -rnIF ${excludeFlags} ${patterns} -- ${shellWord(path)}`;
  const { exitCode, output } = await computer.run(command, { signal });
  if (exitCode === 1) return { output: "Nothing found" };
  if (exitCode !== 0) throw new Error(output.trim() || "The search broke off");
  return { output: output.replace(/^\.\//gm, "").trimEnd() };
});

/**
 * Returns a pattern with umlauts or accents as a shell word in Latin-1, for CSV files from Excel. Returns nothing for
 * other patterns: ASCII text has the same bytes in UTF-8, and Latin-1 lacks all further characters.
 */
function westernWord(pattern: string): string[] {
  if (!/^[ -~\u00a0-\u00ff]*$/.test(pattern) || /^[ -~]*$/.test(pattern)) return [];
  const bytes = [...Buffer.from(pattern, "latin1")].map((byte) => `\\0${byte.toString(8).padStart(3, "0")}`);
  return [`"$(printf %b '${bytes.join("")}')"`];
}
