import type { MessageTable } from "../en";

export const notification = {
  "notification.finished": "{name}: роботу завершено",
  "notification.question": "{name}: є запитання",
  "notification.failed": "{name}: сталася помилка",
  "notification.stopped": "{name}: роботу зупинено",
  "notification.steered": "{name}: нові вказівки з іншого пристрою",
} satisfies MessageTable;
