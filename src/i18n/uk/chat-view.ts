import type { MessageTable } from "../en";

export const chatView = {
  "chatView.newMessages": "Нове",
  "chatView.newMessagesAria": "Нові повідомлення",
  "chatView.stopped": "Зупинено",
  "chatView.error.details": "Подробиці",
  "chatView.error.unreachable": "Не вдалося зв’язатися з Orvane. Перевірте з’єднання та спробуйте ще раз.",
  "chatView.error.rateLimited": "Забагато запитів. Зачекайте хвилинку та спробуйте ще раз.",
  "chatView.error.busy": "Сервіс зараз зайнятий. Спробуйте ще раз за мить.",
  "chatView.error.connection": "З’єднання розірвано. Спробуйте ще раз.",
  "chatView.error.timeout": "Це тривало надто довго. Спробуйте ще раз.",
  "chatView.error.access": "У доступі відмовлено. Перевірте вхід і спробуйте ще раз.",
  "chatView.error.notFound": "Не знайдено. Можливо, це вилучено.",
  "chatView.error.tooLarge": "Це завелике для надсилання.",
  "chatView.error.server": "На іншому боці сталася помилка. Спробуйте ще раз.",
  "chatView.error.generic": "Щось пішло не так. Спробуйте ще раз.",
} satisfies MessageTable;
