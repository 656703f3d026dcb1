import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "最小化",
  "window.maximize": "最大化",
  "window.restore": "元のサイズに戻す",
  "window.close": "閉じる",
  "window.mode.orvane": "ボット、スレッド、グループチャット",
  "window.mode.code": "このコンピューターのコーディングエージェント",
  "window.mode.design": "エージェントが編集できるアートボード",
  "window.mode.switch": "{names}を切り替え",
  "window.mode.codeWaits": "Code のチャットがあなたの対応を待っています",
  "window.mode.codeNews": "Code のチャットに新着があります",
} satisfies MessageTable;
