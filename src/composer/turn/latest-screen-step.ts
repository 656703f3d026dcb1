import type { ChatMessage } from "@/lib/records/message";

/** The latest picture of the screen and the latest step since the person last gave new work. */
export function latestScreenStep(messages: readonly ChatMessage[]): {
  readonly screen?: string;
  readonly step?: string;
} {
  const asked = messages.findLastIndex(
    (message) => message.role === "user" && !(message.kind === "text" && message.steered),
  );
  const tools = messages.slice(asked + 1).flatMap((message) => (message.kind === "activity" ? message.tool : []));
  return {
    screen: tools.findLast(({ screen }) => screen)?.screen,
    step: tools.findLast(({ spoken }) => spoken)?.spoken,
  };
}
