import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "Розворушити",
  "kick.hint": "Застряг? Зупинити цей запит, підключитися до комп’ютера бота знову та перезавантажити розмову",
  "kick.working": "Розворушування…",
  "kick.reconnected": "Підключено знову",
  "kick.restarted": "Комп’ютер перезапускається",
  "kick.failed": "Не вдалося розворушити",
} satisfies MessageTable;
