import { parseMessage } from "@shared/grammar/parse-message";
import type { Step } from "@shared/grammar/step";
import { type DesignStep, parseDesignStep } from "./design/sentences";

export type TurnStep = Step | DesignStep;

/**
 * Parses the steps of a message. If the folder contains a design, lines can also request design edits. The last step
 * lists the lines that were not understood, because the user would otherwise think that they were done.
 */
export function parseSteps(text: string, hasDesign: boolean): TurnStep[] {
  const steps: TurnStep[] = [];
  const skipped: string[] = [];
  let others: string[] = [];
  const flushOtherLines = () => {
    const { tasks, leftOver } = parseMessage(others.join("\n"));
    steps.push(...tasks.flat());
    skipped.push(...leftOver);
    others = [];
  };
  for (const line of text.split("\n")) {
    const step = hasDesign ? parseDesignStep(line.trim()) : undefined;
    if (!step) {
      others.push(line);
      continue;
    }
    flushOtherLines();
    steps.push(step);
  }
  flushOtherLines();
  if (steps.length > 0 && skipped.length > 0) {
    const text = `I skipped “${skipped.join("”, “")}”. Say “help” to see which sentences I understand.`;
    steps.push({ does: "say", text });
  }
  return steps;
}
