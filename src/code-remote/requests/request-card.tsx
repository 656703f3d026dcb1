import type { IdeRequest } from "@shared/code-remote/records";
import { onFirstClick } from "@shared/input/repeated-input";
import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import { CircleQuestionMark, TriangleAlert } from "lucide-react";
import { memo, useId } from "react";
import { Button, Plate } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ClickShield } from "@/ui/click-shield";
import { IdeQuestionCard } from "./question-card";

interface IdeRequestCardProps {
  readonly request: IdeRequest;
  readonly isBusy: boolean;
  /** `optionId` is the id of an action, "allow" or "deny". */
  readonly onAnswer: (request: IdeRequest, optionId: string) => void;
  readonly onAnswers: (request: IdeRequest, answers: Readonly<Record<string, string>>) => void;
}

/** A permission request or question that waits for the user. */
export const IdeRequestCard = memo(function IdeRequestCard({
  request,
  isBusy,
  onAnswer,
  onAnswers,
}: IdeRequestCardProps) {
  const headingId = useId();
  const { title, name, summary, description, questions = [] } = request;
  const isQuestion = request.kind === "question";
  return (
    <section
      aria-labelledby={headingId}
      className={classNames(
        "relative flex flex-col gap-3 rounded-lg bg-card p-3.5 inset-ring",
        isQuestion ? "inset-ring-accent" : "inset-ring-warning",
      )}
    >
      <header className="flex items-center gap-2.5">
        <Plate tone={isQuestion ? "accent" : "warning"} size="medium">
          {isQuestion ? <CircleQuestionMark className="size-4" /> : <TriangleAlert className="size-4" />}
        </Plate>
        <h2 id={headingId} className="wrap-anywhere min-w-0 flex-1 font-semibold">
          {revealHiddenText(title || name)}
        </h2>
      </header>
      {summary && (
        <pre className="fact wrap-anywhere max-h-48 overflow-y-auto whitespace-pre-wrap rounded-md bg-inset px-3 py-2">
          {revealHiddenText(summary)}
        </pre>
      )}
      {description && (
        <p className="wrap-anywhere whitespace-pre-wrap text-ink-secondary">{revealHiddenText(description)}</p>
      )}
      {isQuestion && questions.length > 0 ? (
        <IdeQuestionCard
          requestId={request.id}
          title={title || name}
          questions={questions}
          isBusy={isBusy}
          onSubmit={(answers) => onAnswers(request, answers)}
          onSkip={() => onAnswer(request, "deny")}
        />
      ) : (
        <Decisions request={request} isBusy={isBusy} onAnswer={onAnswer} />
      )}
      {!isQuestion && (
        <p className="text-ink-secondary text-sm">
          Allowing from the phone counts once. Standing rules stay on the computer.
        </p>
      )}
      <ClickShield />
    </section>
  );
});

const ALLOW_ONCE = { id: "allow", label: "Allow once", behavior: "allow" };

function Decisions({ request, isBusy, onAnswer }: Pick<IdeRequestCardProps, "request" | "isBusy" | "onAnswer">) {
  const { kind, actions } = request;
  const offered = actions.length === 0 && kind !== "question" ? [ALLOW_ONCE] : actions;
  return (
    <div className="flex flex-wrap gap-2">
      {offered.map(({ id, label, behavior }) => (
        <Button
          key={id}
          variant={behavior === "allow" ? "accent" : "raised"}
          className="flex-auto!"
          disabled={isBusy}
          onClick={onFirstClick(() => onAnswer(request, id))}
        >
          {label}
        </Button>
      ))}
      <Button className="flex-auto!" disabled={isBusy} onClick={onFirstClick(() => onAnswer(request, "deny"))}>
        Deny
      </Button>
    </div>
  );
}
