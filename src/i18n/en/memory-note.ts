export const memoryNote = {
  "memoryNote.saved": "· ",
  "memoryNote.forgetHint": "",
} as const;
