const HEADING = "What you reported in the previous run, for comparison only:";

/** A note for the agent with the result of a routine's last run. */
export function previousRunNote(answer: string): string {
  return `${HEADING}\n${answer}`;
}

export function readPreviousRun(note: string): string | undefined {
  return note.startsWith(HEADING) ? note.slice(HEADING.length).trim() : undefined;
}
