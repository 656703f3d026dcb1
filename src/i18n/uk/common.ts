import type { MessageTable } from "../en";

export const common = {
  "common.checkAgain": "Перевірити ще раз",
  "common.checking": "Перевірка…",
  "common.save": "Зберегти",
  "common.cancel": "Скасувати",
  "common.close": "Закрити",
  "common.add": "Додати",
  "common.delete": "Видалити",
  "common.undo": "Скасувати дію",
  "common.tryAgain": "Спробувати ще раз",
  "common.copyFailed": "Не вдалося скопіювати. Дозвольте доступ до буфера обміну й спробуйте ще раз.",
  "common.dismiss": "Закрити",
  "common.refresh": "Оновити",
  "common.refreshFailed": "Не вдалося оновити: {reason}",
} satisfies MessageTable;
