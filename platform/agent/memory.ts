import type { RuntimeToolPart } from "@shared/runtime/messages";
import { z } from "zod";
import type { Computer } from "../computer/computer";
import { changeBetween } from "./changed-text";
import type { Deed, Hands } from "./hands";
import { fileLink, SKILLS_FOLDER, shellWord, shortPath } from "./tools/paths";

const MEMORY_FILE = "/workspace/.zendrel/memory/MEMORY.md";

/** Limits on how much of the memory file is read for each turn. */
const LINES_READ = 200;
const CHARACTERS_READ = 20_000;

/** Returns the start of the bot's memory file, which is added to its instructions in every turn. */
export async function readMemory(computer: Computer): Promise<string> {
  const text = await read(computer, MEMORY_FILE);
  return (text ?? "").slice(0, CHARACTERS_READ).split("\n").slice(0, LINES_READ).join("\n");
}

export async function remember(text: string, hands: Hands): Promise<Deed> {
  const before = await read(hands.computer, MEMORY_FILE);
  const entry = `- ${text.replace(/\s+/g, " ")}`;
  const outcome = before?.trim()
    ? await change(hands, MEMORY_FILE, before, `${before.trimEnd()}\n${entry}\n`)
    : await hands.use("write", { filePath: MEMORY_FILE, content: `# Memory\n\n${entry}\n` });
  return { say: outcome.ok ? hands.voice.remembers(text) : hands.voice.failed(outcome.error) };
}

/** Removes the newest memory entry that contains the text; with an empty text, the newest entry. */
export async function forget(text: string, hands: Hands): Promise<Deed> {
  const before = (await read(hands.computer, MEMORY_FILE)) ?? "";
  const lines = before.split("\n");
  const wanted = text.toLowerCase().replace(/[.!]+$/, "");
  const index = lines.findLastIndex((line) => line.startsWith("- ") && line.toLowerCase().includes(wanted));
  const entry = lines[index];
  if (entry === undefined) return { say: hands.voice.neverKnew(text) };
  const outcome = await change(hands, MEMORY_FILE, before, lines.toSpliced(index, 1).join("\n"));
  return { say: outcome.ok ? hands.voice.forgot(entry.slice(2)) : hands.voice.failed(outcome.error) };
}

/** Saves the app's description of a run as a skill named after its goal. */
export async function learn(run: string, hands: Hands): Promise<Deed> {
  const steps = run.replace(/^\W+/, "");
  const goal = /^Goal: (.+)$/m.exec(steps)?.[1] ?? "Repeat a run";
  const words = goal.toLowerCase().match(/[a-z0-9]+/g) ?? ["run"];
  const name = words.slice(0, 5).join("-");
  const filePath = `${SKILLS_FOLDER}/${name}/SKILL.md`;
  const head = `---\nname: ${name}\ndescription: ${JSON.stringify(goal)}\n---\n\n`;
  const outcome = await hands.use("write", { filePath, content: `${head}${steps}\n` });
  return { say: outcome.ok ? hands.voice.wrote(fileLink(filePath)) : hands.voice.failed(outcome.error) };
}

const edited = z.object({
  filePath: z.string(),
  oldString: z.string(),
  newString: z.string(),
  replaceAll: z.literal(false).optional(),
});
const written = z.object({ filePath: z.string() });
const writtenOver = z.object({ before: z.string().nullable() });

/** Reverses the agent's most recent file change. */
export async function takeBack(hands: Hands): Promise<Deed> {
  const part = hands.history
    .flatMap(({ parts }) => parts)
    .findLast((part): part is RuntimeToolPart => part.type === "tool" && changesFiles(part));
  const outcome = part && (await reverse(part, hands));
  if (!outcome) return { say: hands.voice.hasNothingToUndo() };
  if (!outcome.ok) return { say: hands.voice.failed(outcome.error) };
  const { filePath } = written.parse(part.state.input);
  const isThere = await hands.computer.files.exists(filePath);
  return { say: isThere ? hands.voice.undid(fileLink(filePath)) : hands.voice.deleted(shortPath(filePath)) };
}

function changesFiles({ tool, state }: RuntimeToolPart): boolean {
  return state.status === "completed" && (tool === "write" || tool === "edit");
}

async function reverse({ tool, state }: RuntimeToolPart, hands: Hands) {
  if (tool === "edit") {
    const edit = edited.safeParse(state.input).data;
    if (!edit) return undefined;
    const { filePath, oldString, newString } = edit;
    return hands.use("edit", { filePath, oldString: newString, newString: oldString });
  }
  const { filePath } = written.parse(state.input);
  const before = writtenOver.safeParse(state.metadata).data?.before;
  if (before === undefined) return undefined;
  if (before === null) return hands.use("bash", { command: `rm ${shellWord(shortPath(filePath))}` });
  return hands.use("write", { filePath, content: before });
}

function change(hands: Hands, filePath: string, before: string, after: string) {
  return hands.use("edit", { filePath, ...changeBetween(before, after) });
}

async function read(computer: Computer, path: string): Promise<string | undefined> {
  if (!(await computer.files.exists(path))) return undefined;
  return (await computer.files.read(path)).toString("utf8");
}
