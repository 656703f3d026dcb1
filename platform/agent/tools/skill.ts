import { z } from "zod";
import type { Computer } from "../../computer/computer";
import { SKILLS_FOLDER } from "./paths";
import { defineTool } from "./tool";

const inputs = z.object({ name: z.string().min(1) });

/** Reads the instructions of an installed skill or of an enabled skill of the catalogue. */
export const skill = defineTool("skill", inputs, async ({ name }, { computer, settings }) => {
  if ((await installedSkills(computer)).includes(name))
    return { output: String(await computer.files.read(fileOf(name))) };
  const granted = settings.skills.find((skill) =>
    [productName(name), `orvane-${name}`].includes(productName(skill.name)),
  );
  if (!granted) throw new Error(`No skill "${name}" is switched on or installed`);
  return { output: granted.body };
});

export async function installedSkills({ files }: Computer): Promise<string[]> {
  const entries = (await files.exists(SKILLS_FOLDER)) ? await files.list(SKILLS_FOLDER) : [];
  const names = entries.filter(({ type }) => type === "directory").map(({ name }) => name);
  const hasText = await Promise.all(names.map((name) => files.exists(fileOf(name))));
  return names.filter((_, index) => hasText[index]);
}

/** Returns the name that the app shows for a skill of the catalogue. */
export function productName(name: string): string {
  return name.replace(/^zendrel-/, "orvane-");
}

function fileOf(name: string): string {
  return `${SKILLS_FOLDER}/${name}/SKILL.md`;
}
