import type { MessageTable } from "../en";

export const quick = {
  "quick.title": "Перемкнути розмову",
  "quick.placeholder": "Перейти до бота або команди…",
  "quick.none": "Відповідних розмов немає.",
  "quick.empty": "Повідомлень поки немає",
  "quick.you": "Ви",
  "quick.hint": "↑↓←→ — переміщення · Enter — відкрити · Esc — закрити",
} satisfies MessageTable;
