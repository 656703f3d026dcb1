import type { MessageTable } from "../en";

export const memoryNote = {
  "memoryNote.saved": "Guardado en la memoria",
  "memoryNote.forgetHint": "— di /forget si no debería conservar esto",
} satisfies MessageTable;
