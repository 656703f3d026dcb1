import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "Згорнути",
  "window.maximize": "Розгорнути",
  "window.restore": "Відновити розмір",
  "window.close": "Закрити",
  "window.mode.orvane": "Ваші боти, розмови й групові чати",
  "window.mode.code": "Агенти для програмування на цьому комп’ютері",
  "window.mode.design": "Артборди, які можуть редагувати ваші агенти",
  "window.mode.switch": "Перемикання: {names}",
  "window.mode.codeWaits": "Чат у Code чекає на вас",
  "window.mode.codeNews": "У чаті в Code є новини для вас",
} satisfies MessageTable;
