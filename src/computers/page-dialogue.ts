import type { Question } from "@/ui";

/** The functions with which the page's cards ask the user questions and announce results. */
export interface PageDialogue {
  /** Resolves to false if the user declines. */
  readonly ask: (question: Question) => Promise<boolean>;
  /** Announces a result to screen readers. An empty text clears the last one, so that it can be repeated. */
  readonly announce: (text: string) => void;
}
