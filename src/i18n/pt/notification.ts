import type { MessageTable } from "../en";

export const notification = {
  "notification.finished": "{name} terminou",
  "notification.question": "{name} tem uma pergunta",
  "notification.failed": "{name} encontrou um erro",
  "notification.stopped": "{name}: trabalho interrompido",
  "notification.steered": "{name} recebeu instruções de outro dispositivo",
} satisfies MessageTable;
