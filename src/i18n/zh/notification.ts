import type { MessageTable } from "../en";

export const notification = {
  "notification.finished": "{name} 已完成",
  "notification.question": "{name} 有一个问题",
  "notification.failed": "{name} 出错了",
  "notification.stopped": "{name} 已被停止",
  "notification.steered": "{name} 收到了来自其他设备的指示",
} satisfies MessageTable;
