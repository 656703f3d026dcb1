import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "ボットがまだいません。最初のボットを作って、チャットを始めましょう。",
  "app.empty.connecting": "Orvane に接続しています…",
  "app.empty.connectingHint":
    "接続が遅いときは少し時間がかかります。この表示が続く場合は、インターネット接続を確認してください。",
} satisfies MessageTable;
