import { parseMessage } from "@shared/grammar/parse-message";
import type { Step } from "@shared/grammar/step";
import { type DesignStep, parseDesignStep } from "./design/sentences";

export type TurnStep = Step | DesignStep;

/** Parses the steps of a message. If the folder contains a design, lines can also request design edits. */
export function parseSteps(text: string, hasDesign: boolean): TurnStep[] {
  if (!hasDesign) return parseMessage(text).tasks.flat();
  const steps: TurnStep[] = [];
  let others: string[] = [];
  const flushOtherLines = () => {
    steps.push(...parseMessage(others.join("\n")).tasks.flat());
    others = [];
  };
  for (const line of text.split("\n")) {
    const step = parseDesignStep(line.trim());
    if (!step) {
      others.push(line);
      continue;
    }
    flushOtherLines();
    steps.push(step);
  }
  flushOtherLines();
  return steps;
}
