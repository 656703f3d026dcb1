import type { MessageTable } from "../en";

export const onboarding = {
  "onboarding.card.custom": "Oder gib deine eigene Antwort ein…",
} satisfies MessageTable;
