import type { MessageTable } from "../en";

export const announcer = {
  "announcer.asks": "{name} pergunta: {ask}",
  "announcer.mayItGoAhead": "posso continuar?",
  "announcer.waiting": "{name} está esperando por você.",
  "announcer.replied": "{name} respondeu.",
} satisfies MessageTable;
