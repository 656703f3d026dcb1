import type { MessageTable } from "../en";

export const statusStrip = {
  "statusStrip.aria": "忙碌中的機器人",
  "statusStrip.needsOne": "{count} 個需要你處理",
  "statusStrip.needsMany": "{count} 個需要你處理",
  "statusStrip.working": "{count} 個工作中",
} satisfies MessageTable;
