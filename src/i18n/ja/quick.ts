import type { MessageTable } from "../en";

export const quick = {
  "quick.title": "会話を切り替え",
  "quick.placeholder": "ボットまたはチームへ移動…",
  "quick.none": "一致する会話はありません。",
  "quick.empty": "メッセージはまだありません",
  "quick.you": "あなた",
  "quick.hint": "↑↓←→ で移動 · Enter で開く · Esc で閉じる",
} satisfies MessageTable;
