import type { MessageTable } from "../en";

export const toolDetail = {
  "toolDetail.label": "{name} · {status} · Відомості про інструмент",
  "toolDetail.input": "Вхідні дані",
  "toolDetail.details": "Відомості",
  "toolDetail.output": "Результат",
  "toolDetail.running": "Виконується",
  "toolDetail.failed": "Помилка",
  "toolDetail.completed": "Завершено",
  "toolDetail.calls": "Виклики інструментів",
  "toolDetail.waiting": "Чекаємо на завершення роботи інструмента…",
  "toolDetail.noOutput": "Для цього виклику не записано жодного результату.",
  "toolDetail.background": "Запущено у фоновому режимі",
  "toolDetail.backgroundHint": "Робота триває й після цього кроку, а коли закінчиться, бот отримає звіт.",
  "toolDetail.previewHint":
    "Скорочений попередній перегляд із автоматично прихованими даними. Перевірте його, перш ніж ділитися.",
  "toolDetail.preview.open": "Відкрити в браузері",
  "toolDetail.preview.source": "Звідки показувати сторінку",
  "toolDetail.preview.file": "Файл",
  "toolDetail.preview.server": "Сервер",
  "toolDetail.preview.fileHint": "Сам файл: показується навіть із зупиненим сервером",
  "toolDetail.preview.serverHint": "Запущений сервер: для сторінок, яким він потрібен",
  "toolDetail.preview.reload": "Перезавантажити попередній перегляд",
  "toolDetail.preview.loading": "Підключення до попереднього перегляду…",
} satisfies MessageTable;
