import type { MessageTable } from "../en";

export const note = {
  "note.title": "コメントを追加",
  "note.placeholder": "ボットへのコメント…",
  "note.hint": "Ctrl+Enter で追加",
  "note.cancel": "キャンセル",
  "note.add": "追加",
  "note.comment": "コメント",
  "note.sourceReply": "{time} の {name} の返信",
  "note.sourceReplyNoTime": "{name} の返信",
  "note.region": "範囲に注釈を付ける",
  "note.regionHint": "コメントしたい部分をドラッグして囲んでください",
  "note.regionFailed": "スナップショットを保存できませんでした",
} satisfies MessageTable;
