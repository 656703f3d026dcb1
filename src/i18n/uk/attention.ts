import type { MessageTable } from "../en";

export const attention = {
  "attention.title": "Активні розмови",
  "attention.empty": "Активних розмов немає",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "Закріпити",
  "attention.unpin": "Відкріпити",
} satisfies MessageTable;
