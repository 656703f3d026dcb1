import type { MessageTable } from "../en";

export const notification = {
  "notification.finished": "{name} a terminé",
  "notification.question": "{name} a une question",
  "notification.failed": "{name} a rencontré une erreur",
  "notification.stopped": "{name} : travail arrêté",
  "notification.steered": "{name} a reçu une consigne depuis un autre appareil",
} satisfies MessageTable;
