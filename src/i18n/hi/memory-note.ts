import type { MessageTable } from "../en";

export const memoryNote = {
  "memoryNote.saved": "मेमोरी में सहेजा गया",
  "memoryNote.forgetHint": "— इसे याद न रखना हो तो /forget लिखें",
} satisfies MessageTable;
