import type { MessageTable } from "../en";

export const memoryNote = {
  "memoryNote.saved": "Enregistré en mémoire",
  "memoryNote.forgetHint": "— dites /forget s’il ne doit pas le garder",
} satisfies MessageTable;
