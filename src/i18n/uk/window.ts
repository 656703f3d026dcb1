import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "Згорнути",
  "window.maximize": "Розгорнути",
  "window.restore": "Відновити розмір",
  "window.close": "Закрити",
} satisfies MessageTable;
