import type { MessageTable } from "../en";

export const attention = {
  "attention.title": "活跃会话",
  "attention.empty": "没有活跃会话",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "置顶",
  "attention.unpin": "取消置顶",
} satisfies MessageTable;
