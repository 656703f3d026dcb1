import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "唤醒",
  "kick.hint": "卡住了？停止本轮、重新连接机器人的电脑并重新加载会话",
  "kick.working": "正在唤醒…",
  "kick.reconnected": "已重新连接",
  "kick.restarted": "电脑正在重启",
  "kick.failed": "唤醒失败",
} satisfies MessageTable;
