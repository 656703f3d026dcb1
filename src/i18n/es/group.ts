import type { MessageTable } from "../en";

export const group = {
  "group.exchange": "{count} mensajes con {bots} bots",
} satisfies MessageTable;
