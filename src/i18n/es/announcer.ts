import type { MessageTable } from "../en";

export const announcer = {
  "announcer.asks": "{name} pregunta: {ask}",
  "announcer.mayItGoAhead": "¿puede continuar?",
  "announcer.waiting": "{name} te está esperando.",
  "announcer.replied": "{name} ha respondido.",
} satisfies MessageTable;
