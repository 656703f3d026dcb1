import type { MessageTable } from "../en";

export const runFooter = {
  "runFooter.worked": "作業時間 {time}",
  "runFooter.stepOne": "1 ステップ",
  "runFooter.stepMany": "{count} ステップ",
  "runFooter.replay": "リプレイ",
  "runFooter.replayHint": "ボットのコンピューターを開き、作業をライブで見ます",
  "runFooter.share": "共有",
  "runFooter.shareHint": "この実行を、共有できるウェブページとして保存します",
} satisfies MessageTable;
