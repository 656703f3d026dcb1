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
} satisfies MessageTable;
