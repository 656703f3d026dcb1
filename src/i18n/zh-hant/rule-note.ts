import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "請先等這個回合結束",
  "ruleNote.undoHint": "請機器人恢復成原本的樣子",
  "ruleNote.undoSent": "已要求復原",
  "ruleNote.refused": "你拒絕了，所以 {name} 停在這裡",
  "ruleNote.blocked": "被你的規則封鎖：{action}——{name} 停在這裡",
  "ruleNote.carryOn": "傳送訊息，換個方式繼續。",
  "ruleNote.modelGone": "{model} 無法在此執行，因此此對話串已改回 {name} 的模型",
  "ruleNote.sendAgain": "再傳送一次訊息即可繼續。",
  "ruleNote.action.delete": "刪除內容",
  "ruleNote.action.send": "傳送內容",
  "ruleNote.action.run": "執行命令",
  "ruleNote.action.computer": "使用你的電腦",
  "ruleNote.action.self": "變更自己的設定",
  "ruleNote.action.edit": "變更檔案",
  "ruleNote.action.web": "開啟網頁",
} satisfies MessageTable;
