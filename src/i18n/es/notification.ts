import type { MessageTable } from "../en";

export const notification = {
  "notification.finished": "{name} ha terminado",
  "notification.question": "{name} tiene una pregunta",
  "notification.failed": "{name} ha tenido un error",
  "notification.stopped": "{name}: trabajo detenido",
  "notification.steered": "{name} ha recibido instrucciones desde otro dispositivo",
} satisfies MessageTable;
