export const memoryNote = {
  "memoryNote.saved": "Saved to memory",
  "memoryNote.forgetHint": "— say /forget if it shouldn't keep this",
} as const;
