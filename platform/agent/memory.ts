import { reasonOf } from "@shared/errors/reason";
import type { Computer } from "../computer/computer";
import type { StepContext, StepResult } from "./step-context";

const MEMORY_FILE = "/workspace/.zendrel/memory/MEMORY.md";

/** Limits on how much of the memory file is read for each turn. */
const LINES_READ = 200;
const CHARACTERS_READ = 20_000;

/**
 * The maximum number of unchanged lines that an edit includes in order to match only one place. A file of equal lines
 * would otherwise need thousands.
 */
const CONTEXT_LINES_MAX = 50;

/** Returns the start of the bot's memory file, which is added to its instructions in every turn. */
export async function readMemory(computer: Computer): Promise<string> {
  // Ignore a read error: otherwise every turn would fail, including one that repairs the file.
  const text = await readIfExists(computer, MEMORY_FILE).catch((error) =>
    console.warn(`[agent] A turn runs without the bot's memory: ${reasonOf(error)}`),
  );
  return (text ?? "").slice(0, CHARACTERS_READ).split("\n").slice(0, LINES_READ).join("\n");
}

export async function remember(text: string, context: StepContext): Promise<StepResult> {
  const before = await readIfExists(context.computer, MEMORY_FILE);
  const entry = `- ${text.replace(/\s+/g, " ")}`;
  const outcome = before?.trim()
    ? await editFile(context, MEMORY_FILE, before, `${before.trimEnd()}\n${entry}\n`)
    : await context.callTool("write", { filePath: MEMORY_FILE, content: `# Memory\n\n${entry}\n` });
  return { say: outcome.ok ? context.phrases.remembers(text) : context.phrases.failed(outcome.error) };
}

/** Removes the newest memory entry that contains the text; with an empty text, the newest entry. */
export async function forget(text: string, context: StepContext): Promise<StepResult> {
  const before = (await readIfExists(context.computer, MEMORY_FILE)) ?? "";
  const lines = before.split("\n");
  const wanted = text.toLowerCase().replace(/(?<![.!])[.!]+$/, "");
  const index = lines.findLastIndex((line) => line.startsWith("- ") && line.toLowerCase().includes(wanted));
  const entry = lines[index];
  if (entry === undefined) return { say: context.phrases.neverKnew(text) };
  const outcome = await editFile(context, MEMORY_FILE, before, lines.toSpliced(index, 1).join("\n"));
  return { say: outcome.ok ? context.phrases.forgot(entry.slice(2)) : context.phrases.failed(outcome.error) };
}

function editFile(context: StepContext, filePath: string, before: string, after: string) {
  return context.callTool("edit", { filePath, ...findEdit(before, after) });
}

async function readIfExists(computer: Computer, path: string): Promise<string | undefined> {
  if (!(await computer.files.exists(path))) return undefined;
  return (await computer.files.read(path)).toString("utf8");
}

/**
 * Returns a small whole-line edit that turns `before` into `after`. `oldString` is unique in `before` and `newString`
 * is unique in `after`, so the edit can also be reversed.
 */
function findEdit(before: string, after: string): { oldString: string; newString: string } {
  const old = before.split("\n");
  const fresh = after.split("\n");
  let start = 0;
  while (start < old.length && old[start] === fresh[start]) start += 1;
  let end = 0;
  while (end < old.length - start && end < fresh.length - start && old.at(-1 - end) === fresh.at(-1 - end)) end += 1;
  for (let context = 0; context <= CONTEXT_LINES_MAX; context++) {
    // Include the line break. Otherwise, reversing the edit could replace the beginning of a line that was extended
    // since.
    const lineBreak = end > 0 ? "\n" : "";
    const oldString = joinLines(old.slice(start, old.length - end), lineBreak);
    const newString = joinLines(fresh.slice(start, fresh.length - end), lineBreak);
    if (occursOnce(oldString, before) && occursOnce(newString, after)) return { oldString, newString };
    if (start > 0) start -= 1;
    else if (end > 0) end -= 1;
  }
  return { oldString: before, newString: after };
}

function joinLines(lines: readonly string[], end: string): string {
  return lines.length > 0 ? lines.join("\n") + end : "";
}

function occursOnce(part: string, text: string): boolean {
  const first = text.indexOf(part);
  return part !== "" && first >= 0 && text.indexOf(part, first + 1) < 0;
}
