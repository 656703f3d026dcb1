import type { RuntimeToolPart } from "@shared/runtime/messages";
import { z } from "zod";
import type { QuestionCard } from "@/lib/records/card";

const questionSchema = z.object({
  header: z.string().catch(""),
  question: z.string().catch(""),
  options: z
    .array(z.object({ label: z.string() }))
    .optional()
    .catch(undefined),
});

const inputSchema = z.object({ questions: z.tuple([questionSchema], z.unknown()) });

/** The card for a question tool call that is waiting for an answer; undefined for any other call. */
export function questionCardOf({ id, tool, state }: RuntimeToolPart): QuestionCard | undefined {
  const isWaiting = state.status === "running" || state.status === "pending";
  if (!isWaiting || !/^(?:question|ask)$/i.test(tool)) return undefined;
  const firstQuestion = inputSchema.safeParse(state.input).data?.questions[0];
  if (!firstQuestion) return undefined;
  return {
    title: firstQuestion.header || "The agent has a question",
    subtitle: firstQuestion.question,
    options: [...(firstQuestion.options ?? []).map(({ label }) => label), "Skip"],
    requestId: `tool:${id}`,
  };
}
