import type { MessageTable } from "../en";

export const group = {
  "group.exchange": "{bots}体のボットと{count}件のメッセージ",
} satisfies MessageTable;
