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

/** Reverses the change to its own setup that the agent made with `command`, or else its last change of any kind. */
export async function undoChange(context: StepContext, command?: string): Promise<StepResult> {
  const part = context.history
    .flatMap(({ parts }) => parts)
    .findLast(
      (part): part is RuntimeToolPart =>
        part.type === "tool" && isReversible(part) && (command === undefined || ranCommand(part, command)),
    );
  const reversal = part?.state.metadata?.undo;
  if (typeof reversal === "string") {
    const undone = await context.callTool("bash", { command: reversal });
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

/** Whether the tool call ran this command. The request for an undo quotes its first line, shortened with an ellipsis. */
function ranCommand({ state }: RuntimeToolPart, command: string): boolean {
  const ran = state.input?.command;
  return typeof ran === "string" && ran.trim().startsWith(command.replace(/…$/, ""));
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
