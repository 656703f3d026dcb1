import type { RuntimeToolPart } from "@shared/runtime/messages";
import { z } from "zod";
import type { Computer } from "../computer/computer";
import type { StepContext, StepResult } from "./step-context";
import { fileLink, SKILLS_FOLDER, shellWord, shortPath } from "./tools/paths";

const MEMORY_FILE = "/workspace/.zendrel/memory/MEMORY.md";

/** Limits on how much of the memory file is read for each turn. */
const LINES_READ = 200;
const CHARACTERS_READ = 20_000;

/** Returns the start of the bot's memory file, which is added to its instructions in every turn. */
export async function readMemory(computer: Computer): Promise<string> {
  // An unreadable file must not fail every turn, including the one that would repair it.
  const text = await read(computer, MEMORY_FILE).catch(() => undefined);
  return (text ?? "").slice(0, CHARACTERS_READ).split("\n").slice(0, LINES_READ).join("\n");
}

export async function remember(text: string, context: StepContext): Promise<StepResult> {
  const before = await read(context.computer, MEMORY_FILE);
  const entry = `- ${text.replace(/\s+/g, " ")}`;
  const outcome = before?.trim()
    ? await change(context, MEMORY_FILE, before, `${before.trimEnd()}\n${entry}\n`)
    : await context.callTool("write", { filePath: MEMORY_FILE, content: `# Memory\n\n${entry}\n` });
  return { say: outcome.ok ? context.voice.remembers(text) : context.voice.failed(outcome.error) };
}

/** Removes the newest memory entry that contains the text; with an empty text, the newest entry. */
export async function forget(text: string, context: StepContext): Promise<StepResult> {
  const before = (await read(context.computer, MEMORY_FILE)) ?? "";
  const lines = before.split("\n");
  const wanted = text.toLowerCase().replace(/(?<![.!])[.!]+$/, "");
  const index = lines.findLastIndex((line) => line.startsWith("- ") && line.toLowerCase().includes(wanted));
  const entry = lines[index];
  if (entry === undefined) return { say: context.voice.neverKnew(text) };
  const outcome = await change(context, MEMORY_FILE, before, lines.toSpliced(index, 1).join("\n"));
  return { say: outcome.ok ? context.voice.forgot(entry.slice(2)) : context.voice.failed(outcome.error) };
}

/** Saves the app's description of a run as a skill named after its goal. */
export async function learn(run: string, context: StepContext): Promise<StepResult> {
  const steps = run.replace(/^\W+/, "");
  const goal = /^Goal: (.+)$/m.exec(steps)?.[1] ?? "Repeat a run";
  const words = goal.toLowerCase().match(/[a-z0-9]+/g) ?? ["run"];
  const name = words.slice(0, 5).join("-");
  const filePath = `${SKILLS_FOLDER}/${name}/SKILL.md`;
  const head = `---\nname: ${name}\ndescription: ${JSON.stringify(goal)}\n---\n\n`;
  const outcome = await context.callTool("write", { filePath, content: `${head}${steps}\n` });
  return { say: outcome.ok ? context.voice.wrote(fileLink(filePath)) : context.voice.failed(outcome.error) };
}

const edited = z.object({
  filePath: z.string(),
  oldString: z.string(),
  newString: z.string(),
  replaceAll: z.literal(false).optional(),
});
const written = z.object({ filePath: z.string() });
const overwriteSchema = z.object({ before: z.string().nullable() });

/** Reverses the agent's most recent change to a file or to its own setup. */
export async function undoLastChange(context: StepContext): Promise<StepResult> {
  const part = context.history
    .flatMap(({ parts }) => parts)
    .findLast((part): part is RuntimeToolPart => part.type === "tool" && isReversible(part));
  const command = part?.state.metadata?.undo;
  if (typeof command === "string") {
    const undone = await context.callTool("bash", { command });
    return { say: undone.ok ? context.voice.undidSetup() : context.voice.failed(undone.error) };
  }
  const outcome = part && (await reverse(part, context));
  if (!outcome) return { say: context.voice.hasNothingToUndo() };
  if (!outcome.ok) return { say: context.voice.failed(outcome.error) };
  const { filePath } = written.parse(part.state.input);
  const isThere = await context.computer.files.exists(filePath);
  return { say: isThere ? context.voice.undid(fileLink(filePath)) : context.voice.deleted(shortPath(filePath)) };
}

function isReversible({ tool, state }: RuntimeToolPart): boolean {
  return state.status === "completed" && (tool === "write" || tool === "edit" || state.metadata?.undo !== undefined);
}

async function reverse({ tool, state }: RuntimeToolPart, context: StepContext) {
  if (tool === "edit") {
    const edit = edited.safeParse(state.input).data;
    if (!edit) return undefined;
    const { filePath, oldString, newString } = edit;
    return context.callTool("edit", { filePath, oldString: newString, newString: oldString });
  }
  const { filePath } = written.parse(state.input);
  const before = overwriteSchema.safeParse(state.metadata).data?.before;
  if (before === undefined) return undefined;
  if (before === null) return context.callTool("bash", { command: `rm ${shellWord(shortPath(filePath))}` });
  return context.callTool("write", { filePath, content: before });
}

function change(context: StepContext, filePath: string, before: string, after: string) {
  return context.callTool("edit", { filePath, ...changeBetween(before, after) });
}

async function read(computer: Computer, path: string): Promise<string | undefined> {
  if (!(await computer.files.exists(path))) return undefined;
  return (await computer.files.read(path)).toString("utf8");
}

/**
 * Returns the smallest whole-line edit that turns `before` into `after`. `oldString` is unique in `before` and
 * `newString` is unique in `after`, so the edit can also be reversed.
 */
function changeBetween(before: string, after: string): { oldString: string; newString: string } {
  const old = before.split("\n");
  const fresh = after.split("\n");
  let start = 0;
  while (start < old.length && old[start] === fresh[start]) start += 1;
  let end = 0;
  while (end < old.length - start && end < fresh.length - start && old.at(-1 - end) === fresh.at(-1 - end)) end += 1;
  for (;;) {
    const oldString = old.slice(start, old.length - end).join("\n");
    const newString = fresh.slice(start, fresh.length - end).join("\n");
    const isWhole = start === 0 && end === 0;
    if (isWhole || (occursOnce(oldString, before) && occursOnce(newString, after))) return { oldString, newString };
    if (start > 0) start -= 1;
    else end -= 1;
  }
}

function occursOnce(part: string, text: string): boolean {
  return part !== "" && text.split(part).length === 2;
}
