import type { MessageTable } from "../en";

export const rename = {
  "rename.aria": "名前を変更",
  "rename.named": "{name} の名前を変更",
  "rename.agent": "エージェントの名前を変更",
  "rename.doubleClick": "ダブルクリックして名前を変更",
  "rename.cancelHint": "キャンセル（Esc）：元の名前のままにします",
} satisfies MessageTable;
