import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} 想要使用",
  "computerAsk.title": "{name} 想要{what}",
  "computerAsk.what.files": "使用你的檔案",
  "computerAsk.what.command": "執行「{commands}」",
  "computerAsk.what.commands": "執行指令",
  "computerAsk.what.screen": "使用你的螢幕、滑鼠和鍵盤",
  "computerAsk.what.other": "使用「{capability}」",
  "computerAsk.hint": "在這台電腦上。「允許」會在這個對話串中將它分享給 Orvane；你隨時可以按「停止」。",
  "computerAsk.allow": "允許",
  "computerAsk.allowing": "正在允許…",
  "computerAsk.deny": "拒絕",
} satisfies MessageTable;
