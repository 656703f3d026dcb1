import type { RuntimeQuestion } from "@shared/runtime/events";
import type { RuntimeToolPart } from "@shared/runtime/messages";
import { z } from "zod";
import type { QuestionCard } from "@/lib/records/card";

const questionSchema = z.object({
  header: z.string().catch(""),
  question: z.string().catch(""),
  options: z.array(z.object({ label: z.string(), description: z.string().optional().catch(undefined) })).catch([]),
});

const inputSchema = z.object({ questions: z.array(questionSchema) });

/** The card for a question tool call that is waiting for an answer; undefined for any other call. */
export function questionCardOf({ id, tool, state }: RuntimeToolPart): QuestionCard | undefined {
  const isWaiting = state.status === "running" || state.status === "pending";
  if (!isWaiting || !/^(?:question|ask)$/i.test(tool)) return undefined;
  const questions = inputSchema.safeParse(state.input).data?.questions ?? [];
  return questions.length > 0 ? questionCard(questions, `tool:${id}`) : undefined;
}

/** Builds the card for one request. If it has several questions, the card shows a form that answers them together. */
export function questionCard(questions: readonly RuntimeQuestion[], requestId: string): QuestionCard {
  const [first] = questions;
  return {
    title: first?.header ?? "",
    subtitle: first?.question ?? "",
    options: [...(first?.options ?? []).map(({ label }) => label), "Skip"],
    requestId,
    ...(questions.length > 1 && { questionRequest: { questions } }),
  };
}
