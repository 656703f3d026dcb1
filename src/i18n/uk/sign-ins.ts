import type { MessageTable } from "../en";

export const signIns = {
  "signIns.title": "Збережені входи",
  "signIns.open": "Увійдіть, а потім закрийте те вікно, щоб зберегти вхід",
  "signIns.error": "Не вдалося відкрити: {error}",
  "signIns.signedIn": "Вхід виконано: {sites}",
  "signIns.empty": "Увійдіть один раз; боти починатимуть із готовим входом. Вони ніколи не бачать вашого пароля",
  "signIns.clearHint": "Забути всі збережені входи",
  "signIns.clear": "Очистити",
  "signIns.show": "Показати",
  "signIns.add": "Додати",
  "signIns.signIn": "Увійти",
} satisfies MessageTable;
