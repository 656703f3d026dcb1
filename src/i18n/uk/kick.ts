import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "Підштовхнути",
  "kick.hint": "Застряг? Зупинити цей запит, підключитися до комп’ютера бота знову та перезавантажити розмову",
  "kick.working": "Підштовхування…",
  "kick.reconnected": "Підключено знову",
  "kick.restarted": "Комп’ютер перезапускається",
  "kick.failed": "Не вдалося підштовхнути",
} satisfies MessageTable;
