import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} 想要使用",
  "computerAsk.title": "{name} 想要{what}",
  "computerAsk.what.files": "使用你的文件",
  "computerAsk.what.command": "执行“{commands}”",
  "computerAsk.what.commands": "执行命令",
  "computerAsk.what.screen": "使用你的屏幕、鼠标和键盘",
  "computerAsk.what.other": "使用“{capability}”",
  "computerAsk.hint": "在这台电脑上。“允许”会在此会话中将它共享给 Orvane；你可以随时按“停止”。",
  "computerAsk.allow": "允许",
  "computerAsk.allowing": "正在允许…",
  "computerAsk.deny": "拒绝",
} satisfies MessageTable;
