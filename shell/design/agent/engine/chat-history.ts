import type { TimelineItem } from "@shared/code/daemon-protocol";
import type { DesignAgentStep, DesignHistoryTurn } from "@shared/design-agent/turns";
import { stepFromToolCall } from "../steps/tool-call-step";

const MAX_TURNS = 200;
/** The note about the selection that the page appends to a prompt. */
const SELECTION_NOTE = /\n\n\(Selected in Orvane Design:(?:(?!\n\n\(Selected in Orvane Design:).)*\)$/s;

/** Converts a chat's timeline to the turns that the page shows. */
export function chatHistory(items: readonly TimelineItem[]): DesignHistoryTurn[] {
  const turns: ({ role: "user"; text: string } | { role: "agent"; text: string; steps: DesignAgentStep[] })[] = [];
  const agentTurn = () => {
    const last = turns.at(-1);
    if (last?.role === "agent") return last;
    const turn = { role: "agent" as const, text: "", steps: [] };
    turns.push(turn);
    return turn;
  };
  for (const item of items) {
    if (item.type === "user_message") {
      const text = withoutSelectionNote(item.text);
      if (text) turns.push({ role: "user", text });
    } else if (item.type === "assistant_message") agentTurn().text += item.text;
    else if (item.type === "tool_call") {
      const { steps } = agentTurn();
      const step = stepFromToolCall(item);
      const index = steps.findIndex(({ id }) => id === step.id);
      steps.splice(index < 0 ? steps.length : index, 1, step);
    }
  }
  return turns.slice(-MAX_TURNS);
}

export function withoutSelectionNote(text: string): string {
  return `\n\n${text}`.replace(SELECTION_NOTE, "").trim();
}
