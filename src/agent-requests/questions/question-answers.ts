import { z } from "zod";
import { translate } from "@/lib/language/translate";
import type { AskedQuestion } from "@/lib/records/card";

const answerState = z.object({
  /** Option labels, in the order in which they were picked. */
  picked: z.array(z.string()).readonly(),
  /** Whether "Other" is selected, which adds `custom` to the answer. */
  other: z.boolean(),
  custom: z.string(),
});

/** The user's unsent answers, by the question's place in the form. */
export const unsentAnswers = z.array(answerState).readonly();

/** The user's unsent answer to one question. */
export type AnswerState = Readonly<z.infer<typeof answerState>>;

export const NO_ANSWER: AnswerState = { picked: [], other: false, custom: "" };

const QUESTION_ANSWER_HEADER = "The user answered your questions.";

export function pickOption(state: AnswerState, { multiSelect }: AskedQuestion, label: string): AnswerState {
  if (!multiSelect) return { ...state, picked: [label], other: false };
  const isPicked = state.picked.includes(label);
  return { ...state, picked: isPicked ? state.picked.filter((other) => other !== label) : [...state.picked, label] };
}

/** Toggles "Other". The custom text survives being toggled off. */
export function pickOther(state: AnswerState, { multiSelect }: AskedQuestion): AnswerState {
  const other = !state.other;
  return { ...state, other, picked: other && !multiSelect ? [] : state.picked };
}

export function questionAnswers({ picked, other, custom }: AnswerState): readonly string[] {
  return other && custom.trim() ? [...picked, custom.trim()] : picked;
}

/** Formats all answers as the message for the agent. Returns "" if there are none. */
export function composeQuestionAnswer(questions: readonly AskedQuestion[], answers: readonly AnswerState[]): string {
  const blocks = questions.flatMap(({ question }, index) => {
    const given = questionAnswers(answers[index] ?? NO_ANSWER).filter((answer) => answer.trim());
    return given.length > 0 ? `Q: ${question}\nA: ${given.join(", ")}` : [];
  });
  return blocks.length > 0 ? [QUESTION_ANSWER_HEADER, ...blocks].join("\n\n") : "";
}

/** Strips the header, which is meant for the agent, from a composed answer. */
export function questionAnswerBody(text: string): string {
  return text.startsWith(`${QUESTION_ANSWER_HEADER}\n\n`) ? text.slice(QUESTION_ANSWER_HEADER.length + 2) : text;
}

export function questionTabLabel({ header }: AskedQuestion, index: number): string {
  return header || translate("question.tab.numbered", { index: index + 1 });
}
