import type { MessageTable } from "../en";

export const question = {
  "question.card.named": "{name} питає",
  "question.card.title": "Ваш бот ставить запитання",
  "question.tab.numbered": "Запитання {index}",
  "question.progress": "{answered} з {count} відповідено",
  "question.multiHint": "Оберіть усе, що підходить",
  "question.other": "Щось інше",
  "question.otherPlaceholder": "Введіть свою відповідь…",
  "question.submit": "Надіслати відповідь",
  "question.submitAll": "Надіслати відповіді",
  "question.status.answered": "Відповідь надано",
  "question.status.waiting": "Чекаємо на вашу відповідь",
  "question.aria.card": "Запитання від вашого бота",
  "question.aria.tabs": "Запитання",
  "question.title": "Агент має запитання",
  "question.skip": "Пропустити",
} satisfies MessageTable;
