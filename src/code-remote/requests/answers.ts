import type { IdeQuestion } from "@shared/code-remote/records";
import { z } from "zod";

/** The user's answers. Both fields use the question's header as the key. */
export const enteredAnswersSchema = z
  .object({
    /** The labels of the picked options. */
    picked: z.record(z.string(), z.array(z.string()).readonly()).readonly(),
    typed: z.record(z.string(), z.string()).readonly(),
  })
  .readonly();

export type EnteredAnswers = z.infer<typeof enteredAnswersSchema>;

export const NO_ANSWERS: EnteredAnswers = { picked: {}, typed: {} };

/** The id of the kept input that holds the answers until the computer has received them. */
export function answerInputId(requestId: string): string {
  return `code answer ${requestId}`;
}

/** The answer to each question that has one. In a single-choice question, a typed answer replaces the picked one. */
export function answersByHeader(
  questions: readonly IdeQuestion[],
  { picked, typed }: EnteredAnswers,
): Readonly<Record<string, string>> {
  const answers = questions.flatMap(({ header, multiSelect }) => {
    const own = typed[header]?.trim();
    const labels = own && !multiSelect ? [] : (picked[header] ?? []);
    const answer = [...labels, ...(own ? [own] : [])].join(", ");
    return answer ? [[header, answer] as const] : [];
  });
  return Object.fromEntries(answers);
}

/** Picks an option, or clears it if it was picked. */
export function togglePicked(
  picked: readonly string[] = [],
  label: string,
  { multiSelect }: IdeQuestion,
): readonly string[] {
  if (picked.includes(label)) return picked.filter((other) => other !== label);
  return multiSelect ? [...picked, label] : [label];
}
