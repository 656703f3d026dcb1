import type { MessageTable } from "../en";

export const common = {
  "common.checkAgain": "再確認",
  "common.checking": "確認中…",
  "common.save": "保存",
  "common.cancel": "キャンセル",
  "common.close": "閉じる",
  "common.add": "追加",
  "common.delete": "削除",
  "common.undo": "元に戻す",
  "common.tryAgain": "もう一度試す",
  "common.copyFailed": "コピーできませんでした。クリップボードへのアクセスを許可して、もう一度お試しください。",
  "common.dismiss": "閉じる",
  "common.refresh": "更新",
  "common.refreshFailed": "更新できませんでした: {reason}",
} satisfies MessageTable;
