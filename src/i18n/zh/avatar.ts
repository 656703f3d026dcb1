import type { MessageTable } from "../en";

export const avatar = {
  "avatar.styleNote": "所有机器人统一使用经典或毛绒样式，可在此设置：",
  "avatar.styleNoteLink": "外观",
} satisfies MessageTable;
