import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Deixe este turno terminar primeiro",
  "ruleNote.undoHint": "Pedir ao bot que deixe isto como estava",
  "ruleNote.undoSent": "Pedido para desfazer enviado",
} satisfies MessageTable;
