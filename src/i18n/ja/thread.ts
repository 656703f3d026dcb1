import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "そのスレッドはもうありません。",
  "thread.goneShowing": "そのスレッドはもうありません。代わりに {name} を表示しています。",
  "thread.deletedElsewhere": "このスレッドは別の場所で削除されました",
  "thread.unsentKept": "未送信の内容は、メッセージ欄に移しました。",
} satisfies MessageTable;
