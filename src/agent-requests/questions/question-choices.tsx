import { type ReactNode, useId } from "react";
import { submitOnEnter } from "@/lib/keyboard/submit-on-enter";
import { translate } from "@/lib/language/translate";
import type { AskedQuestion } from "@/lib/records/card";
import { TextArea } from "@/ui";
import { ChoiceMark } from "./choice-mark";
import { type AnswerState, pickOption, pickOther } from "./question-answers";

const QUESTION_ANSWER_MAX = 2000;

export interface QuestionChoicesProps {
  readonly question: AskedQuestion;
  readonly answer: AnswerState;
  /** `isDone` is true when a pointer click completed a single-choice question. */
  readonly onChange: (answer: AnswerState, isDone: boolean) => void;
}

/** One question with its options and an "Other" text field. */
export function QuestionChoices({ question, answer, onChange }: QuestionChoicesProps) {
  const name = useId();
  const multi = question.multiSelect === true;
  const renderChoice = (label: ReactNode, isChecked: boolean, pick: () => AnswerState, settles: boolean) => (
    <label className="flex cursor-pointer items-start gap-2.5 rounded-md px-2 py-1.5 outline-focus transition-colors focus-within:bg-raised hover:bg-raised has-focus-visible:outline-2">
      <input
        type={multi ? "checkbox" : "radio"}
        name={name}
        checked={isChecked}
        className="sr-only"
        onChange={() => {}}
        // Arrow keys also fire click (with detail 0); only a pointer click completes the question.
        onClick={(event) => onChange(pick(), settles && event.detail > 0)}
      />
      <span className="mt-0.5">
        <ChoiceMark checked={isChecked} multi={multi} />
      </span>
      <span dir="auto" className="wrap-anywhere min-w-0 flex-1 text-left">
        {label}
      </span>
    </label>
  );
  return (
    <fieldset className="flex min-w-0 flex-col">
      <legend dir="auto" className="wrap-anywhere pb-1.5 font-medium">
        {question.question}
      </legend>
      {multi && <p className="pb-1 text-ink-secondary text-sm">{translate("question.multiHint")}</p>}
      {question.options.map(({ label, description }) => (
        <div key={label}>
          {renderChoice(
            <>
              {label}
              {description && <span className="block text-ink-secondary text-sm">{description}</span>}
            </>,
            answer.picked.includes(label),
            () => pickOption(answer, question, label),
            !multi,
          )}
        </div>
      ))}
      {renderChoice(translate("question.other"), answer.other, () => pickOther(answer, question), false)}
      {answer.other && (
        <TextArea
          autoFocus
          label={translate("question.otherPlaceholder")}
          placeholder={translate("question.otherPlaceholder")}
          enterKeyHint="send"
          maxLength={QUESTION_ANSWER_MAX}
          value={answer.custom}
          onChange={({ target }) => onChange({ ...answer, custom: target.value }, false)}
          onKeyDown={submitOnEnter}
        />
      )}
    </fieldset>
  );
}
