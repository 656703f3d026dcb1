import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Дочекайтеся завершення цього запиту",
  "ruleNote.undoHint": "Попросити бота повернути все, як було",
  "ruleNote.undoSent": "Прохання про скасування надіслано",
  "ruleNote.refused": "Ви відмовили, тому {name} на цьому зупиняється",
  "ruleNote.blocked": "Заблоковано вашими правилами: {action} — {name} на цьому зупиняється",
  "ruleNote.carryOn": "Надішліть повідомлення, щоб продовжити інакше.",
  "ruleNote.modelGone": "{model} тут не запрацювала, тому ця розмова знову використовує модель бота {name}",
  "ruleNote.sendAgain": "Щоб продовжити, надішліть повідомлення ще раз.",
  "ruleNote.action.delete": "Видалити щось",
  "ruleNote.action.send": "Надіслати щось",
  "ruleNote.action.run": "Виконати команду",
  "ruleNote.action.computer": "Скористатися вашим комп’ютером",
  "ruleNote.action.self": "Змінити власне налаштування",
  "ruleNote.action.edit": "Змінити файл",
  "ruleNote.action.web": "Відкрити вебсторінку",
} satisfies MessageTable;
