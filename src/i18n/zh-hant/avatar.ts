import type { MessageTable } from "../en";

export const avatar = {
  "avatar.styleNote": "所有機器人一律採用經典或絨毛樣式，設定位置：",
  "avatar.styleNoteLink": "外觀",
} satisfies MessageTable;
