import type { MessageTable } from "../en";

export const peek = {
  "peek.computer": "电脑",
  "peek.working": "工作中…",
  "peek.larger": "放大显示屏幕",
  "peek.smaller": "缩小显示屏幕",
  "peek.screenAlt": "机器人的屏幕",
} satisfies MessageTable;
