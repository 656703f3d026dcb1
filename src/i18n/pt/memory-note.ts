import type { MessageTable } from "../en";

export const memoryNote = {
  "memoryNote.saved": "Salvo na memória",
  "memoryNote.forgetHint": "— diga /forget se o bot não deve se lembrar disso",
} satisfies MessageTable;
