import type { MessageTable } from "../en";

export const group = {
  "group.exchange": "{count} messages avec {bots} bots",
} satisfies MessageTable;
