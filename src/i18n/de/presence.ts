import type { MessageTable } from "../en";

export const presence = {
  "presence.failed": "Letzte Ausführung fehlgeschlagen",
  "presence.ready": "Bereit",
} satisfies MessageTable;
