import { type ReactNode, useEffect, useState } from "react";
import { Observable, useObservable } from "@/lib/observable/observable";
import { ModalShell } from "./confirm-dialog";

export interface Question {
  readonly title: string;
  readonly body: string;
  readonly confirmLabel: string;
  /** The dialog's tone; "neutral" by default. */
  readonly tone?: "danger" | "neutral";
}

interface OpenQuestion extends Question {
  readonly answer: (isConfirmed: boolean) => void;
}

/**
 * Asks the user for confirmation in the middle of an operation. Render the returned dialog. It shows one question at a
 * time. Once the component has unmounted, nobody can confirm, so `ask` resolves to false.
 */
export function useQuestion(): readonly [ask: (question: Question) => Promise<boolean>, dialog: ReactNode] {
  const [questions] = useState(() => new Observable<{ open: readonly OpenQuestion[] }>({ open: [] }));
  const [question] = useObservable(questions).open;
  useEffect(
    () => () => {
      for (const { answer } of questions.get().open) answer(false);
    },
    [questions],
  );

  const ask = (asked: Question) =>
    new Promise<boolean>((resolve) => {
      const answerQuestion = (isConfirmed: boolean) => {
        questions.change({ open: questions.get().open.filter((other) => other !== opened) });
        resolve(isConfirmed);
      };
      const opened = { ...asked, answer: answerQuestion };
      if (questions.isObserved) questions.change({ open: [...questions.get().open, opened] });
      else resolve(false);
    });
  const dialog = question && (
    <ModalShell
      open
      tone={question.tone ?? "neutral"}
      title={question.title}
      body={question.body}
      confirmLabel={question.confirmLabel}
      onCancel={() => question.answer(false)}
      // A double click must not confirm the next question too.
      onConfirm={({ detail: clicksInARow }) => clicksInARow < 2 && question.answer(true)}
    />
  );
  return [ask, dialog];
}
