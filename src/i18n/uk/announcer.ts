import type { MessageTable } from "../en";

export const announcer = {
  "announcer.asks": "{name} питає: {ask}",
  "announcer.mayItGoAhead": "чи можна продовжувати?",
  "announcer.waiting": "{name} чекає на вас.",
  "announcer.replied": "Є відповідь від {name}.",
} satisfies MessageTable;
