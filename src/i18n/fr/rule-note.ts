import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Laissez d’abord ce tour se terminer",
  "ruleNote.undoHint": "Demander au bot de tout remettre comme avant",
  "ruleNote.undoSent": "Annulation demandée",
} satisfies MessageTable;
