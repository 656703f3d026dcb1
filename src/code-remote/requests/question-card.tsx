import { IDE_REMOTE_LIMITS } from "@shared/code-remote/commands";
import type { IdeQuestion } from "@shared/code-remote/records";
import { ChoiceMark } from "@/agent-requests";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { Button, TextArea } from "@/ui";
import { classNames } from "@/ui/class-names";
import { answerInputId, answersByHeader, enteredAnswersSchema, NO_ANSWERS, togglePicked } from "./answers";

interface IdeQuestionCardProps {
  readonly requestId: string;
  /** The heading above the questions. A question with the same text is not shown again. */
  readonly title: string;
  readonly questions: readonly IdeQuestion[];
  readonly isBusy: boolean;
  readonly onSubmit: (answers: Readonly<Record<string, string>>) => void;
  readonly onSkip: () => void;
}

/** The questions of one request, answered together. */
export function IdeQuestionCard({ requestId, title, questions, isBusy, onSubmit, onSkip }: IdeQuestionCardProps) {
  const { value: entered, change: setEntered } = useKeptInput(
    answerInputId(requestId),
    NO_ANSWERS,
    enteredAnswersSchema,
  );
  const { picked, typed } = entered;
  const answers = answersByHeader(questions, entered);
  const isComplete = questions.every(({ header }) => header in answers);
  return (
    <>
      {questions.map((question) => {
        const { header, options, multiSelect = false } = question;
        const hint = options.length > 0 ? "Or type your own answer" : "Type your answer";
        return (
          <fieldset key={header} className="flex min-w-0 flex-col gap-1.5">
            <legend
              className={
                question.question === title ? "sr-only" : "wrap-anywhere whitespace-pre-wrap pb-1.5 font-medium"
              }
            >
              {question.question}
            </legend>
            {options.map(({ label, description }) => {
              const isPicked = picked[header]?.includes(label) ?? false;
              return (
                <button
                  key={label}
                  type="button"
                  aria-pressed={isPicked}
                  disabled={isBusy}
                  className={classNames(
                    "flex min-h-control items-start gap-2.5 rounded-md px-3 py-2.5 text-start transition-colors disabled:opacity-45",
                    isPicked ? "bg-raised-hover" : "bg-raised",
                  )}
                  onClick={() =>
                    setEntered({
                      typed,
                      picked: { ...picked, [header]: togglePicked(picked[header], label, question) },
                    })
                  }
                >
                  <span className="mt-0.5">
                    <ChoiceMark checked={isPicked} multi={multiSelect} />
                  </span>
                  <span className="wrap-anywhere min-w-0 flex-1">
                    {label}
                    {description && <span className="block text-ink-secondary text-sm">{description}</span>}
                  </span>
                </button>
              );
            })}
            <TextArea
              label={hint}
              placeholder={hint}
              maxLength={IDE_REMOTE_LIMITS.maxAnswerChars}
              disabled={isBusy}
              value={typed[header] ?? ""}
              onChange={({ target }) => setEntered({ picked, typed: { ...typed, [header]: target.value } })}
            />
          </fieldset>
        );
      })}
      <div className="flex flex-wrap gap-2">
        <Button variant="accent" className="flex-1!" disabled={isBusy || !isComplete} onClick={() => onSubmit(answers)}>
          Send answer
        </Button>
        <Button disabled={isBusy} onClick={onSkip}>
          Skip
        </Button>
      </div>
    </>
  );
}
