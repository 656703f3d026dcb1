import { translate } from "@/lib/language/translate";
import type { AskedQuestion } from "@/lib/records/card";

/** What the person has answered to one question so far. */
export interface AnswerState {
  /** In the order in which they were picked. */
  readonly picked: readonly string[];
  /** The person's own answer counts too. */
  readonly other: boolean;
  readonly custom: string;
}

export const NO_ANSWER: AnswerState = { picked: [], other: false, custom: "" };

const HEADER = "The user answered your questions.";

export function pickOption(state: AnswerState, { multiSelect }: AskedQuestion, label: string): AnswerState {
  if (!multiSelect) return { ...state, picked: [label], other: false };
  const isPicked = state.picked.includes(label);
  return { ...state, picked: isPicked ? state.picked.filter((other) => other !== label) : [...state.picked, label] };
}

/** The own words are kept while they do not count. */
export function pickOther(state: AnswerState, { multiSelect }: AskedQuestion): AnswerState {
  const other = !state.other;
  return { ...state, other, picked: other && !multiSelect ? [] : state.picked };
}

export function questionAnswers({ picked, other, custom }: AnswerState): readonly string[] {
  return other && custom.trim() ? [...picked, custom.trim()] : picked;
}

/** All answers as the agent reads them; empty without any. */
export function composeQuestionAnswer(questions: readonly AskedQuestion[], answers: readonly AnswerState[]): string {
  const blocks = questions.flatMap(({ question }, index) => {
    const given = questionAnswers(answers[index] ?? NO_ANSWER).filter((answer) => answer.trim());
    return given.length > 0 ? `Q: ${question}\nA: ${given.join(", ")}` : [];
  });
  return blocks.length > 0 ? [HEADER, ...blocks].join("\n\n") : "";
}

/** The same for the person, who knows that they answered. */
export function questionAnswerBody(text: string): string {
  return text.startsWith(`${HEADER}\n\n`) ? text.slice(HEADER.length + 2) : text;
}

export function questionTabLabel({ header }: AskedQuestion, index: number): string {
  return header || translate("question.tab.numbered", { index: index + 1 });
}
