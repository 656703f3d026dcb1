import type { MessageTable } from "../en";

export const memoryNote = {
  "memoryNote.saved": "Збережено в пам’яті",
  "memoryNote.forgetHint": "— введіть /forget, якщо це не слід пам’ятати",
} satisfies MessageTable;
