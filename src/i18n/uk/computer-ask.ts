import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} хоче використовувати",
  "computerAsk.title": "{name} хоче {what}",
  "computerAsk.what.files": "скористатися вашими файлами",
  "computerAsk.what.command": "виконати «{commands}»",
  "computerAsk.what.commands": "виконати команди",
  "computerAsk.what.screen": "скористатися вашим екраном, мишею та клавіатурою",
  "computerAsk.what.other": "скористатися «{capability}»",
  "computerAsk.hint":
    "На цьому комп’ютері. «Дозволити» надає Orvane доступ у межах цієї розмови; ви можете будь-коли натиснути «Зупинити».",
  "computerAsk.allow": "Дозволити",
  "computerAsk.allowing": "Надання дозволу…",
  "computerAsk.deny": "Відхилити",
} satisfies MessageTable;
