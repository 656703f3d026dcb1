import type { MessageTable } from "../en";

export const note = {
  "note.title": "Додати коментар",
  "note.placeholder": "Ваш коментар для бота…",
  "note.hint": "Ctrl+Enter, щоб додати",
  "note.cancel": "Скасувати",
  "note.add": "Додати",
  "note.comment": "Коментар",
  "note.sourceReply": "Відповідь {name}, {time}",
  "note.sourceReplyNoTime": "Відповідь {name}",
  "note.region": "Прокоментувати ділянку",
  "note.regionHint": "Обведіть рамкою те, що хочете прокоментувати",
  "note.regionFailed": "Не вдалося зберегти знімок",
} satisfies MessageTable;
