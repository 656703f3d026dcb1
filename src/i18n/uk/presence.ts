import type { MessageTable } from "../en";

export const presence = {
  "presence.failed": "Останній запуск не вдався",
  "presence.ready": "Готовий",
} satisfies MessageTable;
