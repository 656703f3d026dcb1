import type { MessageTable } from "../en";

export const inspector = {
  "inspector.views": "Подання інспектора",
  "inspector.run.title": "Журнал виконання",
  "inspector.run.hint":
    "Записана активність цієї розмови. Команди можуть бути скорочені; «Events» і «Raw» містять записані технічні подробиці.",
  "inspector.run.copy": "Копіювати журнал із прихованими даними",
  "inspector.run.copied": "Скопійовано. Перегляньте журнал, перш ніж ділитися ним; приховати вдається не кожен секрет.",
  "inspector.run.copyFailed": "Не вдалося скопіювати журнал. Виділіть текст, щоб скопіювати його вручну.",
  "inspector.run.recent": "Показано останніх записів: {count}.",
  "inspector.run.empty": "У цій розмові ще немає записаної активності.",
  "inspector.run.running": "Триває",
  "inspector.run.complete": "Завершено",
  "inspector.run.failed": "Помилка",
  "inspector.run.observed": "Записано",
  "inspector.run.userInput": "Введення користувача",
  "inspector.run.screen": "Перегляд екрана",
  "inspector.run.response": "Записана відповідь",
} satisfies MessageTable;
