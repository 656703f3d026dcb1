import { z } from "zod";
import type { Computer } from "../../computer/computer";
import { absolutePath } from "./paths";
import { defineTool } from "./tool";

const LEVELS = 2;
const SHOWN_IN_A_FOLDER = 1000;

export const list = defineTool("list", z.object({ path: z.string().default(".") }), async ({ path }, { computer }) => {
  const lines = await listFolder(computer, path, 1);
  return { output: [`${absolutePath(path).replace(/\/$/, "")}/`, ...lines].join("\n") };
});

async function listFolder(computer: Computer, path: string, level: number): Promise<string[]> {
  const entries = await computer.files.list(path);
  const lines: string[] = [];
  for (const { name, type, absolute, ignored } of entries.slice(0, SHOWN_IN_A_FOLDER)) {
    lines.push(`${"  ".repeat(level)}${name}${type === "directory" ? "/" : ""}`);
    const isOpened = type === "directory" && level < LEVELS && !ignored && !name.startsWith(".");
    if (isOpened) lines.push(...(await listFolder(computer, absolute, level + 1)));
  }
  return lines;
}
