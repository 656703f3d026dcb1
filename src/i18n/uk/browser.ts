import type { MessageTable } from "../en";

export const browser = {
  "browser.notInstalled":
    "Вбудований браузер поки недоступний в Orvane — ваш бот переглядає сайти з власного хмарного комп’ютера.",
  "browser.noEngine": "На цьому сервері немає рушія браузера.",
} satisfies MessageTable;
