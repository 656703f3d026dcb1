export const ruleNote = {
  "ruleNote.undoBusy": "",
  "ruleNote.undoHint": "",
  "ruleNote.undoSent": "",
} as const;
