import type { MessageTable } from "../en";

export const activity = {
  "activity.title": "{name} · активність",
  "activity.show": "Показати активність",
  "activity.close": "Закрити активність",
  "activity.empty": "Поки нічого. Кроки з’являтимуться тут наживо, коли бот працюватиме.",
} satisfies MessageTable;
