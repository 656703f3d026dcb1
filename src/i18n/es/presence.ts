import type { MessageTable } from "../en";

export const presence = {
  "presence.failed": "La última ejecución falló",
  "presence.ready": "Listo",
} satisfies MessageTable;
