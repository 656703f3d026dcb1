import { onFirstClick } from "@shared/input/repeated-input";
import { Check, CircleQuestionMark, X } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import type { AskedQuestion, QuestionCard } from "@/lib/records/card";
import { useAppStore, useDispatch } from "@/store";
import { Button, IconButton, Plate } from "@/ui";
import { ClickShield } from "@/ui/click-shield";
import {
  type AnswerState,
  composeQuestionAnswer,
  NO_ANSWER,
  questionAnswerBody,
  questionAnswers,
  questionTabLabel,
  unsentAnswers,
} from "./question-answers";
import { QuestionChoices } from "./question-choices";
import { useFocusAfterAnswer } from "./use-focus-after-answer";

export interface QuestionRequestCardProps {
  readonly card: QuestionCard;
  readonly questions: readonly AskedQuestion[];
  readonly threadId: string;
  readonly requester?: string;
}

const NO_ANSWERS: readonly AnswerState[] = [];

/** A form of one or more questions from the bot, shown one at a time and submitted together. */
export function QuestionRequestCard({ card, questions, threadId, requester }: QuestionRequestCardProps) {
  const dispatch = useDispatch();
  const form = useRef<HTMLFormElement>(null);
  const typed = useKeptInput(`answers ${card.requestId}`, NO_ANSWERS, unsentAnswers);
  const answers = questions.map((_, place) => typed.value[place] ?? NO_ANSWER);
  const [index, setIndex] = useState(0);
  /** The submitted answer, shown until the card itself contains it. */
  const [submitted, setSubmitted] = useState<string>();
  const isSubmitted = useAppStore(({ decidedRequests }) => decidedRequests[card.requestId ?? ""] !== undefined);

  const { requestId, answered, answeredText = submitted ?? answered, dismissed } = card;
  const isSettled = Boolean(answered || isSubmitted || dismissed);
  useFocusAfterAnswer(!isSettled);
  const question = questions[index];
  const isAnswered = (place: number) => questionAnswers(answers[place] ?? NO_ANSWER).length > 0;
  const count = questions.filter((_, place) => isAnswered(place)).length;
  const several = questions.length > 1;
  if (!question) return null;

  function showQuestion(next: number) {
    flushSync(() => setIndex(next));
    form.current?.querySelector<HTMLInputElement>("fieldset input")?.focus();
  }
  function changeAnswer(answer: AnswerState, isDone: boolean) {
    const next = questions.findIndex((_, place) => place !== index && !isAnswered(place));
    typed.change(answers.with(index, answer));
    if (isDone && next >= 0) showQuestion(next);
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    if (!isAnswered(index)) return; // Enter in an empty text field
    const open = questions.findIndex((_, place) => !isAnswered(place));
    if (open >= 0) return showQuestion(open);
    const message = composeQuestionAnswer(questions, answers);
    if (!requestId || !message) return;
    setSubmitted(message);
    const given = answers.map(questionAnswers);
    dispatch({
      ...{ type: "decideRequest", threadId, requestId, behavior: "answer" },
      ...{ message, answers: given, onSent: typed.discard },
    });
  }

  return (
    <form
      ref={form}
      aria-label={translate("question.aria.card")}
      className="relative flex flex-col gap-3 rounded-lg bg-card p-3 inset-ring inset-ring-hairline"
      onSubmit={submit}
    >
      <header className="flex items-center gap-3">
        <Plate tone={isSettled ? undefined : "warning"} size="large">
          <CircleQuestionMark />
        </Plate>
        <p dir="ltr" className="min-w-0 flex-1 truncate font-medium">
          {requester ? translate("question.card.named", { name: requester }) : translate("question.card.title")}
        </p>
        {several && !isSettled && (
          <span className="text-ink-secondary text-sm">
            {translate("question.progress", { answered: count, count: questions.length })}
          </span>
        )}
        {requestId && !isSettled && (
          <IconButton
            icon={<X />}
            label={translate("common.close")}
            onClick={onFirstClick(() => dispatch({ type: "decideRequest", threadId, requestId, behavior: "deny" }))}
          />
        )}
      </header>
      {isSettled ? (
        <p className="wrap-anywhere flex items-start gap-2 whitespace-pre-wrap">
          <Check className="mt-0.5 text-accent-text" />
          {questionAnswerBody(answeredText ?? "") || translate("question.status.answered")}
        </p>
      ) : (
        <>
          {several && (
            <nav aria-label={translate("question.aria.tabs")} className="flex flex-wrap gap-1">
              {questions.map((each, place) => (
                <Button
                  key={each.question}
                  variant={place === index ? "raised" : "plain"}
                  aria-current={place === index ? "step" : undefined}
                  icon={isAnswered(place) && <Check className="size-3.5 text-accent-text" />}
                  onClick={() => showQuestion(place)}
                >
                  {questionTabLabel(each, place)}
                </Button>
              ))}
            </nav>
          )}
          <QuestionChoices
            key={index}
            question={question}
            answer={answers[index] ?? NO_ANSWER}
            onChange={changeAnswer}
          />
          <footer className="flex items-center justify-end gap-3">
            <span className="text-ink-secondary text-sm">{translate("question.status.waiting")}</span>
            <Button type="submit" variant="accent" disabled={count < questions.length}>
              {translate(several ? "question.submitAll" : "question.submit")}
            </Button>
          </footer>
        </>
      )}
      {!isSettled && <ClickShield />}
    </form>
  );
}
