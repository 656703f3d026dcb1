import type { MessageTable } from "../en";

export const runFooter = {
  "runFooter.worked": "工作了 {time}",
  "runFooter.stepOne": "1 步",
  "runFooter.stepMany": "{count} 步",
  "runFooter.replay": "回看",
  "runFooter.replayHint": "打开机器人的电脑，实时观看它工作",
  "runFooter.share": "分享",
  "runFooter.shareHint": "将本次运行保存为可分享的网页",
} satisfies MessageTable;
