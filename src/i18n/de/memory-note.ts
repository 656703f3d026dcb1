import type { MessageTable } from "../en";

export const memoryNote = {
  "memoryNote.saved": "Im Gedächtnis gespeichert",
  "memoryNote.forgetHint": "— sag /forget, wenn er das nicht behalten soll",
} satisfies MessageTable;
