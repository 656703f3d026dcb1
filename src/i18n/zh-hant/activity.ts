import type { MessageTable } from "../en";

export const activity = {
  "activity.title": "{name} · 活動",
  "activity.show": "顯示活動",
  "activity.close": "關閉活動",
  "activity.empty": "目前沒有內容。機器人工作時，步驟會即時顯示在這裡。",
} satisfies MessageTable;
