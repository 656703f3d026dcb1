import type { MessageTable } from "../en";

export const quick = {
  "quick.title": "切换对话",
  "quick.placeholder": "跳转到机器人或团队…",
  "quick.none": "没有匹配的对话。",
  "quick.empty": "还没有消息",
  "quick.you": "你",
  "quick.hint": "↑↓←→ 移动 · Enter 打开 · Esc 关闭",
} satisfies MessageTable;
