import type { MessageTable } from "../en";

export const group = {
  "group.exchange": "Повідомлень: {count}, ботів: {bots}",
} satisfies MessageTable;
