import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Дочекайтеся завершення цього запиту",
  "ruleNote.undoHint": "Попросити бота повернути все, як було",
  "ruleNote.undoSent": "Прохання про скасування надіслано",
} satisfies MessageTable;
