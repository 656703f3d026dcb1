import { MAX_ANSWER_LENGTH, type PermissionQuestion } from "@shared/design-agent/permission-card";
import { type FormEvent, useId } from "react";
import { submitOnEnter } from "@/lib/keyboard/submit-on-enter";
import { Button, TextArea } from "@/ui";
import type { QuestionAnswer } from "../chat/rows";

const NO_ANSWER: QuestionAnswer = { chosen: [], typed: "" };

interface QuestionFormProps {
  readonly questions: readonly PermissionQuestion[];
  /** The answers in the order of the questions. Questions that the user has not reached have none. */
  readonly answers: readonly QuestionAnswer[];
  readonly isOpen: boolean;
  readonly onChange: (answers: readonly QuestionAnswer[]) => void;
  /** Receives the answers by the header of each question. */
  readonly onSubmit: (answers: Readonly<Record<string, string>>) => void;
  readonly onDismiss: () => void;
}

export function QuestionForm({ questions, answers: given, isOpen, onChange, onSubmit, onDismiss }: QuestionFormProps) {
  const answers = questions.map((_, index) => given[index] ?? NO_ANSWER);
  const texts = questions.map((question, index) => answerText(question, answers[index] ?? NO_ANSWER));

  function submit(event: FormEvent) {
    event.preventDefault();
    if (texts.every(Boolean))
      onSubmit(Object.fromEntries(questions.map(({ header }, at) => [header, texts[at] ?? ""])));
  }
  return (
    <form className="flex flex-col gap-3" onSubmit={submit}>
      {questions.map((question, index) => (
        <Question
          key={question.header}
          question={question}
          answer={answers[index] ?? NO_ANSWER}
          isOpen={isOpen}
          onChange={(answer) => onChange(answers.with(index, answer))}
        />
      ))}
      {isOpen && (
        <div className="flex justify-end gap-2">
          <Button variant="plain" onClick={onDismiss}>
            Dismiss
          </Button>
          <Button type="submit" variant="accent" disabled={!texts.every(Boolean)}>
            Submit
          </Button>
        </div>
      )}
    </form>
  );
}

interface QuestionProps {
  readonly question: PermissionQuestion;
  readonly answer: QuestionAnswer;
  readonly isOpen: boolean;
  readonly onChange: (answer: QuestionAnswer) => void;
}

function Question({ question, answer, isOpen, onChange }: QuestionProps) {
  const textId = useId();
  const { header, options, multiSelect, allowOther } = question;
  function toggleOption(label: string) {
    const others = multiSelect ? answer.chosen.filter((each) => each !== label) : [];
    onChange({ ...answer, chosen: answer.chosen.includes(label) ? others : [...others, label] });
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset's legend cannot be laid out with the options
    <div role="group" aria-labelledby={textId} className="flex flex-col gap-2">
      <div id={textId}>
        {header !== question.question && <p className="text-ink-secondary text-sm">{header}</p>}
        <p className="wrap-anywhere">{question.question}</p>
      </div>
      {options.length > 0 && (
        <div className="flex flex-wrap gap-1.5">
          {options.map(({ label, description }) => (
            <Button
              key={label}
              aria-pressed={answer.chosen.includes(label)}
              title={description}
              disabled={!isOpen}
              className="border border-transparent aria-pressed:border-accent aria-pressed:text-accent-text"
              onClick={() => toggleOption(label)}
            >
              {label}
            </Button>
          ))}
        </div>
      )}
      {allowOther && (
        <TextArea
          label={options.length > 0 ? "Or type your own answer" : "Type your answer"}
          placeholder={options.length > 0 ? "Or type your own answer" : "Type your answer"}
          disabled={!isOpen}
          maxLength={MAX_ANSWER_LENGTH}
          value={answer.typed}
          onChange={({ target }) => onChange({ ...answer, typed: target.value })}
          onKeyDown={submitOnEnter}
        />
      )}
    </div>
  );
}

/**
 * Returns the answer to a question. If only one option can be chosen, a typed text replaces it; otherwise the text is
 * added to the chosen options.
 */
function answerText({ multiSelect }: PermissionQuestion, { chosen, typed }: QuestionAnswer): string {
  const own = typed.trim();
  if (!multiSelect && own) return own;
  return [...chosen, own].filter(Boolean).join(", ");
}
