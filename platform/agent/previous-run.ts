import { quote } from "./phrases/markdown";

const HEADING = "What you reported in the previous run, for comparison only:";

/** A note for the agent with the result of a routine's last run. */
export function previousRunNote(answer: string): string {
  return `${HEADING}\n${answer}`;
}

export function readPreviousRun(note: string): string | undefined {
  return note.startsWith(HEADING) ? note.slice(HEADING.length).trim() : undefined;
}

/**
 * Removes the previous run's report, which the agent quotes first, from the answer of a run. Otherwise, each report
 * would contain all earlier ones.
 */
export function withoutPreviousRun(answer: string, previous: string): string {
  const quoted = quote(previous.trim());
  const start = previous ? answer.indexOf(quoted) : -1;
  return start < 0 ? answer : answer.slice(start + quoted.length).trim();
}
