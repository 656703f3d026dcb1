import type { MessageTable } from "../en";

export const group = {
  "group.exchange": "{count} Nachrichten mit {bots} Bots",
} satisfies MessageTable;
