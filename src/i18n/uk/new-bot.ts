import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed":
    "Бота створено, але його шаблон не вдалося застосувати повністю. Перегляньте інструкції в налаштуваннях: {error}",
  "newBot.intro": "Почніть із готової ролі або з нуля. Потім можна змінити все.",
  "newBot.blank": "Порожній бот",
  "newBot.blankDescription": "Без готових інструкцій. Надішліть йому /setup, щоб визначити його роль.",
} satisfies MessageTable;
