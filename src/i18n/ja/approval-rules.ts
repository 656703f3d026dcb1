import type { MessageTable } from "../en";

export const approvalRules = {
  "approvalRules.title": "あなたの確認が必要な操作",
  "approvalRules.subtitle":
    "操作の種類ごとに選びます。「既定」は承認レベルに従います。「自動」の場合も、{name} は何かを送信または削除する前に必ずあなたに確認します。",
  "approvalRules.defaultHint": "承認レベルに従います：{choice}",
  "approvalRules.default": "既定 · {choice}",
  "approvalRules.choice.ask": "確認",
  "approvalRules.choice.allow": "許可",
  "approvalRules.choice.block": "ブロック",
  "approvalRules.kind.send": "送信・投稿",
  "approvalRules.kind.delete": "削除",
  "approvalRules.kind.edit": "ファイルの変更",
  "approvalRules.kind.run": "コマンドの実行",
  "approvalRules.kind.web": "ウェブの閲覧",
  "approvalRules.kind.computer": "この PC の使用",
  "approvalRules.kind.self": "自分の設定の変更",
  "approvalRules.kind.other": "その他すべて",
  "approvalRules.kind.send.detail": "メール、メッセージ、投稿、招待",
  "approvalRules.kind.delete.detail": "ファイル、レコード、メッセージの削除",
  "approvalRules.kind.edit.detail": "ボットのコンピューターでのファイルの書き込みと編集",
  "approvalRules.kind.run.detail": "ボットのコンピューターでのプログラムとスクリプトの実行",
  "approvalRules.kind.web.detail": "ページの取得と検索",
  "approvalRules.kind.computer.detail": "あなた自身の画面、ファイル、アプリ",
  "approvalRules.kind.self.detail": "ボット自身のルーティン、スキル、プロフィール、モデル",
  "approvalRules.kind.other.detail": "上のどれにも当てはまらないもの",
} satisfies MessageTable;
