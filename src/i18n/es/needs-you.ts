import type { MessageTable } from "../en";

export const needsYou = {
  "needsYou.empty": "Nada te necesita. Tus bots se están ocupando.",
  "needsYou.approvals": "Aprobaciones",
  "needsYou.denyAria": "Denegar: {title}",
  "needsYou.allowAria": "Permitir: {title}",
  "needsYou.failedRuns": "Rutinas que no se ejecutaron",
  "needsYou.missed": "Se pasó su hora",
  "needsYou.failed": "Con errores",
  "needsYou.waiting": "Esperando tu respuesta",
} satisfies MessageTable;
