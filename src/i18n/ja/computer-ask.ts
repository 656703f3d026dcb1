import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} が次の使用を求めています",
  "computerAsk.title": "{name} が次の操作を求めています：{what}",
  "computerAsk.what.files": "ファイルの使用",
  "computerAsk.what.command": "「{commands}」の実行",
  "computerAsk.what.commands": "コマンドの実行",
  "computerAsk.what.screen": "画面、マウス、キーボードの使用",
  "computerAsk.what.other": "「{capability}」の使用",
  "computerAsk.hint":
    "このコンピューターでの操作です。［許可］を選ぶと、このスレッドの間、Orvane と共有されます。［停止］はいつでも押せます。",
  "computerAsk.allow": "許可",
  "computerAsk.allowing": "許可しています…",
  "computerAsk.deny": "拒否",
} satisfies MessageTable;
