import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Deja que termine este turno primero",
  "ruleNote.undoHint": "Pide al bot que deje esto como estaba",
  "ruleNote.undoSent": "Se pidió deshacerlo",
} satisfies MessageTable;
