import type { RuntimePart, RuntimeToolPart } from "@shared/runtime/messages";
import { z } from "zod";
import { sha256 } from "../records/sha256";
import type { StepContext, StepResult } from "./step-context";
import { fileLink, shellWord, shortPath } from "./tools/paths";

const edited = z.object({
  filePath: z.string(),
  oldString: z.string(),
  newString: z.string(),
  replaceAll: z.boolean().optional(),
});
const changed = z.object({ filePath: z.string() });
const written = changed.extend({ content: z.string() });
const overwriteSchema = z.object({ before: z.string().nullable() });

/**
 * Reverses the agent's most recent change to a file or to its own setup. With `change`, reverses the most recent one of
 * that command or file. `after` is the beginning of a user message: if that message has a reply, only the changes in
 * that reply count.
 */
export async function undoChange(context: StepContext, change?: string, after?: string): Promise<StepResult> {
  const part = findCall(context.history, change, after);
  const obstacle = part && whyIrreversible(part);
  if (obstacle) return { say: context.phrases.failed(obstacle) };
  const command = part?.state.metadata?.undo;
  if (typeof command === "string") {
    const editedFile = await findEditedFile(part, context);
    if (editedFile) return { say: context.phrases.failed(`${editedFile} has changed since, so nothing was undone`) };
    const undone = await context.callTool("bash", { command, undoes: part?.id });
    return { say: undone.ok ? context.phrases.undidSetup() : context.phrases.failed(undone.error) };
  }
  const outcome = part && (await undoToolCall(part, context));
  if (!outcome) return { say: context.phrases.hasNothingToUndo() };
  if (!outcome.ok) return { say: context.phrases.failed(outcome.error) };
  const { filePath } = changed.parse(part.state.input);
  const isThere = await context.computer.files.exists(filePath);
  return {
    say: isThere ? context.phrases.undidChange(fileLink(filePath)) : context.phrases.deleted(shortPath(filePath)),
  };
}

/** Returns a file that was edited after the call, and that undoing the call would delete or overwrite. */
async function findEditedFile(part: RuntimeToolPart | undefined, { computer: { files } }: StepContext) {
  const digests = z.record(z.string(), z.string()).safeParse(part?.state.metadata?.undoDeletes).data ?? {};
  for (const [path, digest] of Object.entries(digests)) {
    if ((await files.exists(path)) && sha256(await files.read(path)) !== digest) return path;
  }
  return undefined;
}

/**
 * Returns the latest tool call that can be undone and has not been undone yet. This can be an earlier undo, which is
 * then reversed, unless only `change` is given. Also returns a deletion or a sent message, although that is final: the
 * user means this call, and not an earlier one.
 */
function findCall(history: StepContext["history"], change?: string, after?: string): RuntimeToolPart | undefined {
  const reply = after === undefined ? undefined : findReply(history, after);
  const undone = new Set<unknown>();
  for (const part of history.flatMap(({ parts }) => parts).reverse()) {
    if (part.type !== "tool" || part.state.status !== "completed" || undone.has(part.id)) continue;
    const undoes = part.state.input?.undoes;
    if (undoes !== undefined) undone.add(undoes);
    const isCandidate = reply ? reply.includes(part) : change === undefined || undoes === undefined;
    if (!isCandidate || (change !== undefined && !isChange(part, change))) continue;
    if (isReversible(part) || whyIrreversible(part)) return part;
  }
  return undefined;
}

/** The parts of the agent's reply to the latest message before the current one that begins with this text. */
function findReply(history: StepContext["history"], text: string): readonly RuntimePart[] | undefined {
  const beginning = text.replace(/…$/, "");
  let end = history.length;
  for (let index = history.length - 1; index >= 0; index--) {
    const { info, parts } = history[index] ?? {};
    if (info?.role !== "user") continue;
    const isCause = parts?.some((part) => part.type === "text" && part.text.trim().startsWith(beginning));
    if (isCause && end < history.length) return history.slice(index, end).flatMap(({ parts }) => parts);
    end = index;
  }
  return undefined;
}

function isReversible({ tool, state }: RuntimeToolPart): boolean {
  return tool === "write" || tool === "edit" || state.metadata?.undo !== undefined;
}

/** Why the effect of a tool call is final, if it is. A call that undoes another one does not count. */
function whyIrreversible({ tool, state: { input = {}, metadata } }: RuntimeToolPart): string | undefined {
  const { command, undoes } = input;
  if (tool === "send_message") return "Sent messages can't be taken back";
  if (tool !== "bash" || metadata?.undo || undoes || typeof command !== "string") return undefined;
  if (/^rm\s/.test(command)) return "Deleted files can't be restored";
  if (/^zendrel connectors call mail\s/.test(command)) return "Sent messages can't be taken back";
  return /^zendrel apps deploy\s/.test(command) ? "Undo does not cover deployments" : undefined;
}

/**
 * Whether the tool call ran the command or changed the file that `change` names. The app shortens a long command to the
 * start of its first line and an ellipsis.
 */
function isChange({ state: { input = {} } }: RuntimeToolPart, change: string): boolean {
  const { command, filePath } = input;
  const allowed = typeof filePath === "string" ? shortPath(filePath) : command;
  return typeof allowed === "string" && allowed.trim().startsWith(change.replace(/…$/, ""));
}

/** Calls the tool that reverses a call. The input's `undoes` field, which tools ignore, records what was undone. */
async function undoToolCall({ id: undoes, tool, state }: RuntimeToolPart, context: StepContext) {
  const edit = tool === "edit" ? edited.parse(state.input) : undefined;
  if (edit && !edit.replaceAll) {
    const { filePath, oldString, newString } = edit;
    return context.callTool("edit", { filePath, oldString: newString, newString: oldString, undoes });
  }
  const before = overwriteSchema.safeParse(state.metadata).data?.before;
  if (before === undefined) return undefined;
  const { filePath, content } = edit
    ? { ...edit, content: before?.split(edit.oldString).join(edit.newString) ?? "" }
    : written.parse(state.input);
  const { files } = context.computer;
  // Keep what the user, or the bot in another thread, has written there since.
  if ((await files.exists(filePath)) && !(await files.read(filePath)).equals(Buffer.from(content))) {
    return { ok: false, error: `${shortPath(filePath)} has changed since, so it was left unchanged` } as const;
  }
  if (before === null) return context.callTool("bash", { command: `rm ${shellWord(shortPath(filePath))}`, undoes });
  return context.callTool("write", { filePath, content: before, undoes });
}
