import type { MessageTable } from "../en";

export const presence = {
  "presence.failed": "前回の実行に失敗",
  "presence.ready": "準備完了",
} satisfies MessageTable;
