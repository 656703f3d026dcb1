import { parseMessage } from "@shared/grammar/parse-message";
import type { Step } from "@shared/grammar/step";
import { type DesignStep, designStepOf } from "./design/sentences";

export type TurnStep = Step | DesignStep;

/** Parses the steps of a message. If the folder contains a design, lines can also request design edits. */
export function stepsOf(text: string, hasDesign: boolean): TurnStep[] {
  if (!hasDesign) return parseMessage(text).tasks.flat();
  const steps: TurnStep[] = [];
  let others: string[] = [];
  const takeOthers = () => {
    steps.push(...parseMessage(others.join("\n")).tasks.flat());
    others = [];
  };
  for (const line of text.split("\n")) {
    const step = designStepOf(line.trim());
    if (!step) {
      others.push(line);
      continue;
    }
    takeOthers();
    steps.push(step);
  }
  takeOthers();
  return steps;
}
