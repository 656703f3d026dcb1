import type { MessageTable } from "../en";

export const rename = {
  "rename.aria": "重命名",
  "rename.named": "重命名 {name}",
  "rename.agent": "重命名智能体",
  "rename.doubleClick": "双击以重命名",
  "rename.cancelHint": "取消（Esc）——保留原名称",
} satisfies MessageTable;
