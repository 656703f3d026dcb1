import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} хоче використовувати",
  "computerAsk.title": "{name} хоче: {what}",
  "computerAsk.hint":
    "На цьому комп’ютері. «Дозволити» надає Orvane доступ у межах цієї розмови; ви можете будь-коли натиснути «Зупинити».",
  "computerAsk.allow": "Дозволити",
  "computerAsk.allowing": "Надання дозволу…",
  "computerAsk.deny": "Відхилити",
} satisfies MessageTable;
