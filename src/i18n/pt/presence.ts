import type { MessageTable } from "../en";

export const presence = {
  "presence.failed": "A última execução falhou",
  "presence.ready": "Pronto",
} satisfies MessageTable;
