import type { RuntimeToolPart } from "@shared/runtime/messages";
import { z } from "zod";
import type { StepContext, StepResult } from "./step-context";
import { fileLink, shellWord, shortPath } from "./tools/paths";

const edited = z.object({
  filePath: z.string(),
  oldString: z.string(),
  newString: z.string(),
  replaceAll: z.literal(false).optional(),
});
const written = z.object({ filePath: z.string() });
const overwriteSchema = z.object({ before: z.string().nullable() });

/** Reverses the agent's most recent change to a file or to its own setup, or the most recent one that is `change`. */
export async function undoChange(context: StepContext, change?: string): Promise<StepResult> {
  const part = context.history
    .flatMap(({ parts }) => parts)
    .findLast(
      (part): part is RuntimeToolPart =>
        part.type === "tool" && isReversible(part) && (change === undefined || isChange(part, change)),
    );
  const command = part?.state.metadata?.undo;
  if (typeof command === "string") {
    const undone = await context.callTool("bash", { command });
    return { say: undone.ok ? context.phrases.undidSetup() : context.phrases.failed(undone.error) };
  }
  const outcome = part && (await undoToolCall(part, context));
  if (!outcome) return { say: context.phrases.hasNothingToUndo() };
  if (!outcome.ok) return { say: context.phrases.failed(outcome.error) };
  const { filePath } = written.parse(part.state.input);
  const isThere = await context.computer.files.exists(filePath);
  return {
    say: isThere ? context.phrases.undidChange(fileLink(filePath)) : context.phrases.deleted(shortPath(filePath)),
  };
}

function isReversible({ tool, state }: RuntimeToolPart): boolean {
  return state.status === "completed" && (tool === "write" || tool === "edit" || state.metadata?.undo !== undefined);
}

/**
 * Whether the user's approval rules allowed the tool call as `change`: a command or a path. The request for an undo
 * quotes only the first line, shortened with an ellipsis.
 */
function isChange({ state: { input = {} } }: RuntimeToolPart, change: string): boolean {
  const { command, filePath } = input;
  const allowed = typeof filePath === "string" ? shortPath(filePath) : command;
  return typeof allowed === "string" && allowed.trim().startsWith(change.replace(/…$/, ""));
}

async function undoToolCall({ tool, state }: RuntimeToolPart, context: StepContext) {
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
