import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "请先等本轮结束",
  "ruleNote.undoHint": "让机器人恢复原状",
  "ruleNote.undoSent": "已请求撤销",
  "ruleNote.refused": "你拒绝了，所以 {name} 停在了这里",
  "ruleNote.blocked": "被你的规则阻止：{action}——{name} 停在了这里",
  "ruleNote.carryOn": "发送消息，换一种方式继续。",
  "ruleNote.modelGone": "{model} 无法在此运行，因此此会话已改回 {name} 的模型",
  "ruleNote.sendAgain": "再次发送消息以继续。",
  "ruleNote.action.delete": "删除内容",
  "ruleNote.action.send": "发送内容",
  "ruleNote.action.run": "运行命令",
  "ruleNote.action.computer": "使用你的电脑",
  "ruleNote.action.self": "更改自己的设置",
  "ruleNote.action.edit": "更改文件",
  "ruleNote.action.web": "打开网页",
} satisfies MessageTable;
