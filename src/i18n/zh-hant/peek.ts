import type { MessageTable } from "../en";

export const peek = {
  "peek.computer": "電腦",
  "peek.working": "工作中…",
  "peek.larger": "放大顯示螢幕",
  "peek.smaller": "縮小顯示螢幕",
  "peek.screenAlt": "機器人的螢幕",
} satisfies MessageTable;
