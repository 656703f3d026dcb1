import type { MessageCard } from "@/lib/records/card";

/** The response to a card, as sent to the agent. */
export type CardAnswer =
  | { readonly behavior: "allow" }
  | { readonly behavior: "deny"; readonly message?: string }
  | { readonly behavior: "answer"; readonly message: string };

const CONSENTS = new Set(["enable", "update", "apply", "allow", "allow once", "confirm", "yes"]);

/** Only an explicit word of consent allows; any other text denies. */
export function typedApprovalAnswer(text: string): "allow" | "deny" {
  return CONSENTS.has(text.trim().toLowerCase()) ? "allow" : "deny";
}

export function cardAnswer(card: Pick<MessageCard, "tool">, chosen: string): CardAnswer {
  if (!card.tool) return { behavior: "answer", message: chosen };
  return { behavior: chosen === "Deny" ? "deny" : "allow" };
}

export function dismissedCardAnswer(card: Pick<MessageCard, "tool">): CardAnswer {
  if (card.tool) return { behavior: "deny", message: "Dismissed by user." };
  return {
    behavior: "answer",
    message: "The user closed this question without answering. Use your best judgment and continue.",
  };
}
