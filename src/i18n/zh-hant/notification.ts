import type { MessageTable } from "../en";

export const notification = {
  "notification.finished": "{name} 已完成",
  "notification.question": "{name} 有一個問題",
  "notification.failed": "{name} 發生錯誤",
  "notification.stopped": "{name} 已被停止",
  "notification.steered": "{name} 收到了來自其他裝置的指示",
} satisfies MessageTable;
