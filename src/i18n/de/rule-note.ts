import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Lass erst diesen Zug zu Ende gehen",
  "ruleNote.undoHint": "Den Bot bitten, das wieder so einzurichten wie vorher",
  "ruleNote.undoSent": "Rücknahme angefragt",
} satisfies MessageTable;
