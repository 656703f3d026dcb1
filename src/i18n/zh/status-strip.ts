import type { MessageTable } from "../en";

export const statusStrip = {
  "statusStrip.aria": "忙碌的机器人",
  "statusStrip.needsOne": "{count} 个需要你处理",
  "statusStrip.needsMany": "{count} 个需要你处理",
  "statusStrip.working": "{count} 个工作中",
} satisfies MessageTable;
