import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "ボットがまだいません。最初のボットを作って、チャットを始めましょう。",
  "app.empty.connecting": "Orvane に接続しています…",
  "app.empty.connectingHint":
    "接続が遅いときは少し時間がかかります。この表示が続く場合は、インターネット接続を確認してください。",
  "app.updated": "Orvane が更新されました。続けるには再読み込みしてください。未送信のメッセージは保持されます。",
  "app.reload": "再読み込み",
  "app.partMissing": "Orvane のこの部分を読み込めませんでした。接続を確認するか、ページを再読み込みしてください。",
} satisfies MessageTable;
