import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "Записати зустріч",
  "meeting.recordHint": "Записати зустріч: розшифрувати її та отримати нотатки",
  "meeting.writingUp": "Складання нотаток…",
  "meeting.written": "Зустріч записано текстом. Запит на нотатки чекає в полі повідомлення.",
  "meeting.stopAria": "Зупинити запис зустрічі",
  "meeting.stopHint": "Зупинити й отримати нотатки",
} satisfies MessageTable;
