import type { MessageTable } from "../en";

export const needsYou = {
  "needsYou.empty": "対応が必要なものはありません。ボットに任せておけます。",
  "needsYou.approvals": "承認",
  "needsYou.denyAria": "拒否：{title}",
  "needsYou.allowAria": "許可：{title}",
  "needsYou.failedRuns": "実行されなかったルーティン",
  "needsYou.missed": "予定の時刻に実行されませんでした",
  "needsYou.failed": "失敗",
  "needsYou.waiting": "あなたの回答を待っています",
} satisfies MessageTable;
