import type { MessageTable } from "../en";

export const skills = {
  "skills.learned.hintOn": "Збережіть контрольний запуск бота як навичку з картки «Перевірка» або імпортуйте її нижче.",
  "skills.learned.hintOff": "Створення навичок вимкнено, але вже ввімкненими навичками ви й далі керуєте тут.",
} satisfies MessageTable;
