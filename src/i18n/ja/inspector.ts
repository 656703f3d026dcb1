import type { MessageTable } from "../en";

export const inspector = {
  "inspector.views": "インスペクターの表示",
  "inspector.run.title": "実行ログ",
  "inspector.run.hint":
    "この会話で記録された動作です。コマンドは短縮されている場合があります。技術的な詳細の記録は、［Events］と［Raw］にあります。",
  "inspector.run.copy": "機密情報を伏せた実行ログをコピー",
  "inspector.run.copied":
    "コピーしました。共有する前にログを確認してください。すべての機密情報が伏せられているとは限りません。",
  "inspector.run.copyFailed": "ログをコピーできませんでした。テキストを選択して手動でコピーしてください。",
  "inspector.run.recent": "最新の {count} 件を表示しています。",
  "inspector.run.empty": "この会話には、記録された動作がまだありません。",
  "inspector.run.running": "進行中",
  "inspector.run.complete": "完了",
  "inspector.run.failed": "失敗",
  "inspector.run.observed": "記録済み",
  "inspector.run.userInput": "ユーザーの入力",
  "inspector.run.screen": "画面を確認",
  "inspector.run.response": "返信を記録",
} satisfies MessageTable;
