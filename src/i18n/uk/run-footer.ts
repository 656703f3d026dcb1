import type { MessageTable } from "../en";

export const runFooter = {
  "runFooter.worked": "Робота тривала {time}",
  "runFooter.stepOne": "1 крок",
  "runFooter.stepMany": "Кроків: {count}",
  "runFooter.replay": "Переглянути",
  "runFooter.replayHint": "Відкрити комп’ютер бота й стежити за його роботою наживо",
  "runFooter.share": "Поділитися",
  "runFooter.shareHint": "Зберегти цей запуск як вебсторінку, якою можна поділитися",
} satisfies MessageTable;
