import { type ReactNode, useState } from "react";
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

/** Asks the user for confirmation in the middle of an operation. Render the returned dialog. */
export function useQuestion(): readonly [ask: (question: Question) => Promise<boolean>, dialog: ReactNode] {
  const [question, setQuestion] = useState<OpenQuestion>();
  const ask = (asked: Question) =>
    new Promise<boolean>((resolve) => {
      const answerQuestion = (isConfirmed: boolean) => {
        setQuestion(undefined);
        resolve(isConfirmed);
      };
      setQuestion({ ...asked, answer: answerQuestion });
    });
  const dialog = question && (
    <ModalShell
      open
      tone={question.tone ?? "neutral"}
      title={question.title}
      body={question.body}
      confirmLabel={question.confirmLabel}
      onCancel={() => question.answer(false)}
      onConfirm={() => question.answer(true)}
    />
  );
  return [ask, dialog];
}
