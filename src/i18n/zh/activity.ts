import type { MessageTable } from "../en";

export const activity = {
  "activity.title": "{name} · 活动",
  "activity.show": "显示活动",
  "activity.close": "关闭活动",
  "activity.empty": "暂无内容。机器人工作时，步骤会实时显示在这里。",
} satisfies MessageTable;
