import type { MessageTable } from "../en";

export const question = {
  "question.card.named": "{name} 有问题想问你",
  "question.card.title": "你的机器人有问题想问你",
  "question.tab.numbered": "问题 {index}",
  "question.progress": "已回答 {answered}/{count}",
  "question.multiHint": "选择所有适用项",
  "question.other": "其他",
  "question.otherPlaceholder": "输入你自己的回答…",
  "question.submit": "发送回答",
  "question.submitAll": "发送全部回答",
  "question.status.answered": "已回答",
  "question.status.waiting": "等待你的回答",
  "question.aria.card": "机器人提出的问题",
  "question.aria.tabs": "问题",
  "question.title": "智能体有一个问题",
  "question.skip": "跳过",
} satisfies MessageTable;
