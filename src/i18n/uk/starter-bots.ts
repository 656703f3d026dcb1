import type { MessageTable } from "../en";

export const starterBots = {
  "starterBots.assistant.title": "Універсальний помічник",
  "starterBots.assistant.description": "Відповідає на запитання, складає тексти й береться за все, що ви доручите.",
  "starterBots.inbox.title": "Сортування пошти",
  "starterBots.inbox.description": "Читає вашу пошту, позначає те, що потребує вас, і готує відповіді на схвалення.",
  "starterBots.research.title": "Дослідник",
  "starterBots.research.description":
    "Шукає в інтернеті та у ваших файлах і повертається зі стислим звітом із джерелами.",
  "starterBots.coder.title": "Напарник із програмування",
  "starterBots.coder.description": "Працює в теці проєкту: читає, редагує, запускає тести, пояснює зміни.",
  "starterBots.community.title": "Спостерігач за спільнотами",
  "starterBots.community.description": "Стежить за Discord, Slack чи форумами й за розкладом повідомляє про важливе.",
  "starterBots.ops.title": "Організація справ",
  "starterBots.ops.description":
    "Веде календарі, завдання й подальші кроки; нагадує вам, перш ніж щось буде прострочено.",
} satisfies MessageTable;
