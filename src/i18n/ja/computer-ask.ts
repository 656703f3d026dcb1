import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} が次の使用を求めています",
  "computerAsk.title": "{name} が次の操作を求めています：{what}",
  "computerAsk.hint":
    "このコンピューターでの操作です。［許可］を選ぶと、このスレッドの間、Orvane と共有されます。［停止］はいつでも押せます。",
  "computerAsk.allow": "許可",
  "computerAsk.allowing": "許可しています…",
  "computerAsk.deny": "拒否",
} satisfies MessageTable;
