import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "請先等這個回合結束",
  "ruleNote.undoHint": "請機器人恢復成原本的樣子",
  "ruleNote.undoSent": "已要求復原",
} satisfies MessageTable;
