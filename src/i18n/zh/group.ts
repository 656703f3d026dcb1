import type { MessageTable } from "../en";

export const group = {
  "group.exchange": "与 {bots} 个机器人的 {count} 条消息",
} satisfies MessageTable;
