import type { MessageTable } from "../en";

export const question = {
  "question.card.named": "{name} 有問題想問你",
  "question.card.title": "你的機器人有問題想問你",
  "question.tab.numbered": "問題 {index}",
  "question.progress": "已回答 {answered}/{count} 題",
  "question.multiHint": "選取所有適用的項目",
  "question.other": "其他",
  "question.otherPlaceholder": "輸入你自己的答案…",
  "question.submit": "送出答案",
  "question.submitAll": "送出所有答案",
  "question.status.answered": "已回答",
  "question.status.waiting": "等待你回答",
  "question.aria.card": "機器人提出的問題",
  "question.aria.tabs": "問題",
  "question.title": "代理有一個問題",
  "question.skip": "略過",
} satisfies MessageTable;
