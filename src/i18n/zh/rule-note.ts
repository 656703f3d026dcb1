import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "请先等本轮结束",
  "ruleNote.undoHint": "让机器人恢复原状",
  "ruleNote.undoSent": "已请求撤销",
} satisfies MessageTable;
