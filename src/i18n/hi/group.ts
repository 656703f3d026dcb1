import type { MessageTable } from "../en";

export const group = {
  "group.exchange": "{bots} बॉट के साथ {count} संदेश",
} satisfies MessageTable;
