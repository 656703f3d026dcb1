import type { MessageTable } from "../en";

export const group = {
  "group.exchange": "與 {bots} 個機器人的 {count} 則訊息",
} satisfies MessageTable;
