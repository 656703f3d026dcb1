import type { MessageTable } from "../en";

export const question = {
  "question.card.named": "{name} から質問があります",
  "question.card.title": "ボットから質問があります",
  "question.tab.numbered": "質問 {index}",
  "question.progress": "{count} 件中 {answered} 件回答済み",
  "question.multiHint": "当てはまるものをすべて選択してください",
  "question.other": "その他",
  "question.otherPlaceholder": "回答を入力してください…",
  "question.submit": "回答を送信",
  "question.submitAll": "すべての回答を送信",
  "question.status.answered": "回答済み",
  "question.status.waiting": "あなたの回答を待っています",
  "question.aria.card": "ボットからの質問",
  "question.aria.tabs": "質問",
  "question.title": "エージェントから質問があります",
  "question.skip": "スキップ",
} satisfies MessageTable;
