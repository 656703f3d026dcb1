import type { MessageTable } from "../en";

export const announcer = {
  "announcer.asks": "{name} fragt: {ask}",
  "announcer.mayItGoAhead": "Darf es weitergehen?",
  "announcer.waiting": "{name} wartet auf dich.",
  "announcer.replied": "{name} hat geantwortet.",
} satisfies MessageTable;
