import type { MessageTable } from "../en";

export const threadScope = {
  "threadScope.label": "显示哪些会话",
  "threadScope.mine": "我的",
  "threadScope.shared": "共享",
  "threadScope.automated": "自动",
  "threadScope.all": "全部",
  "threadScope.openNow": "当前打开",
  "threadScope.sharedBy": "由 {name} 共享",
  "threadScope.sharedThread": "共享会话",
  "threadScope.automatedBy": "自动：{name}",
  "threadScope.automatedRun": "自动运行",
  "threadScope.empty.mine": "还没有你自己的会话。试试“全部”。",
  "threadScope.empty.shared": "没有与你共享的内容。",
  "threadScope.empty.automated": "还没有自动运行。",
} satisfies MessageTable;
