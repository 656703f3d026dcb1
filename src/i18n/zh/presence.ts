import type { MessageTable } from "../en";

export const presence = {
  "presence.failed": "上次运行失败",
  "presence.ready": "就绪",
} satisfies MessageTable;
