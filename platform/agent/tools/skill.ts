import { z } from "zod";
import { SKILLS_FOLDER } from "./paths";
import { tool } from "./tool";

const inputs = z.object({ name: z.string().regex(/^[\w.-]+$/) });

/** Reads the instructions of a skill that was installed on the computer. */
export const skill = tool("skill", inputs, async ({ name }, { computer }) => {
  const path = `${SKILLS_FOLDER}/${name}/SKILL.md`;
  if (!(await computer.files.exists(path))) throw new Error(`No skill "${name}" is installed`);
  return { output: (await computer.files.read(path)).toString("utf8") };
});
