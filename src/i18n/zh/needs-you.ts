import type { MessageTable } from "../en";

export const needsYou = {
  "needsYou.empty": "没有需要你处理的事。你的机器人都在忙着呢。",
  "needsYou.approvals": "批准请求",
  "needsYou.denyAria": "拒绝：{title}",
  "needsYou.allowAria": "允许：{title}",
  "needsYou.failedRuns": "未能运行的例行任务",
  "needsYou.missed": "错过了预定时间",
  "needsYou.failed": "失败",
  "needsYou.waiting": "等待你的回答",
} satisfies MessageTable;
