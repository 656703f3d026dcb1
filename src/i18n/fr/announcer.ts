import type { MessageTable } from "../en";

export const announcer = {
  "announcer.asks": "{name} demande : {ask}",
  "announcer.mayItGoAhead": "peut-il continuer ?",
  "announcer.waiting": "{name} vous attend.",
  "announcer.replied": "{name} a répondu.",
} satisfies MessageTable;
