import type { MessageTable } from "../en";

export const peek = {
  "peek.computer": "Комп’ютер",
  "peek.working": "Працює…",
  "peek.larger": "Показати екран більшим",
  "peek.smaller": "Показати екран меншим",
  "peek.screenAlt": "Екран бота",
} satisfies MessageTable;
