import type { MessageTable } from "../en";

export const needsYou = {
  "needsYou.empty": "Ніщо не потребує вашої уваги. Ваші боти працюють.",
  "needsYou.approvals": "Погодження",
  "needsYou.denyAria": "Відмовити: {title}",
  "needsYou.allowAria": "Дозволити: {title}",
  "needsYou.failedRuns": "Рутини, що не виконалися",
  "needsYou.missed": "Пропущено час запуску",
  "needsYou.failed": "Помилка",
  "needsYou.waiting": "Чекаємо на вашу відповідь",
} satisfies MessageTable;
