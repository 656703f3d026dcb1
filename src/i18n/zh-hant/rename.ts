import type { MessageTable } from "../en";

export const rename = {
  "rename.aria": "重新命名",
  "rename.named": "重新命名 {name}",
  "rename.agent": "重新命名 AI 代理",
  "rename.doubleClick": "按兩下即可重新命名",
  "rename.cancelHint": "取消（Esc），保留原本的名稱",
} satisfies MessageTable;
