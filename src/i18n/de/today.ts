import type { MessageTable } from "../en";

export const today = {
  "today.needsYou": "Braucht dich",
} satisfies MessageTable;
