import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "先にこのターンを終わらせてください",
  "ruleNote.undoHint": "元の状態に戻すようボットに依頼します",
  "ruleNote.undoSent": "元に戻すよう依頼しました",
  "ruleNote.refused": "許可されなかったため、{name} はここで停止しました",
  "ruleNote.blocked": "ルールによりブロック：{action} — {name} はここで停止しました",
  "ruleNote.carryOn": "別の方法で続けるには、メッセージを送ってください。",
  "ruleNote.modelGone": "{model} はここで実行できなかったため、このスレッドは {name} のモデルに戻りました",
  "ruleNote.sendAgain": "続けるには、メッセージをもう一度送ってください。",
  "ruleNote.action.delete": "何かを削除",
  "ruleNote.action.send": "何かを送信",
  "ruleNote.action.run": "コマンドを実行",
  "ruleNote.action.computer": "あなたのコンピューターを使用",
  "ruleNote.action.self": "自分の設定を変更",
  "ruleNote.action.edit": "ファイルを変更",
  "ruleNote.action.web": "ウェブページを開く",
} satisfies MessageTable;
