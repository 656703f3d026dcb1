import type { MessageTable } from "../en";

export const connectRequest = {
  "connectRequest.yourBot": "Ваш бот",
  "connectRequest.needs": "{name} потребує для цього {app}",
  "connectRequest.signIn":
    "Увійдіть на {host}. Orvane ніколи не бачить вашого пароля, а від’єднатися можна будь-коли в розділі «Підключені застосунки».",
  "connectRequest.appPage": "сторінці {app}",
  "connectRequest.connect": "Підключити {app}",
  "connectRequest.openAgain": "Відкрити {app} ще раз",
  "connectRequest.ready": "Готово до надсилання",
  "connectRequest.done": "Готово — скажіть боту продовжувати",
} satisfies MessageTable;
