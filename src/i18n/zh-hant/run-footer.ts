import type { MessageTable } from "../en";

export const runFooter = {
  "runFooter.worked": "工作了 {time}",
  "runFooter.stepOne": "1 個步驟",
  "runFooter.stepMany": "{count} 個步驟",
  "runFooter.replay": "觀看過程",
  "runFooter.replayHint": "開啟機器人的電腦，即時觀看它工作",
  "runFooter.share": "分享",
  "runFooter.shareHint": "將這次執行儲存為可分享的網頁",
} satisfies MessageTable;
