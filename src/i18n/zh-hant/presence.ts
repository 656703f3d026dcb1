import type { MessageTable } from "../en";

export const presence = {
  "presence.failed": "上次執行失敗",
  "presence.ready": "就緒",
} satisfies MessageTable;
