import type { MessageTable } from "../en";

export const group = {
  "group.exchange": "{count} mensagens com {bots} bots",
} satisfies MessageTable;
