export const ruleNote = {
  "ruleNote.undoBusy": "Let this turn finish first",
  "ruleNote.undoHint": "Ask the bot to put this back as it was",
  "ruleNote.undoSent": "Undo requested",
} as const;
