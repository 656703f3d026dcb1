import type { MessageTable } from "../en";

export const place = {
  "place.cloud": "Хмарний комп’ютер",
  "place.vm": "Локальна ВМ",
  "place.local": "Цей комп’ютер",
  "place.browser": "Браузер",
  "place.auto": "Авто",
  "place.off": "Вимкнено",
  "place.chipTitle": "Де працює ця розмова",
  "place.chipAria": "Де працює ця розмова: {place}",
  "place.pinnedHere": "Задано для цієї розмови",
  "place.fromBot": "З налаштувань бота",
  "place.live": "Використовується зараз",
  "place.busy": "Дочекайтеся завершення поточного запиту, а потім змініть це.",
  "place.offHint": "Бот працює без комп’ютера. Змінити це можна в його налаштуваннях.",
  "place.followBot": "Як у бота",
  "place.followBotDetail": "Власне налаштування бота, зараз: {place}",
  "place.unavailable": "Ще не налаштовано",
  "place.pinnedNote": "Місце роботи цієї розмови закріплено: {place}. Змінити його можна біля поля повідомлення.",
} satisfies MessageTable;
