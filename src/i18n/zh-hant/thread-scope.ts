import type { MessageTable } from "../en";

export const threadScope = {
  "threadScope.label": "要顯示哪些對話串",
  "threadScope.mine": "我的",
  "threadScope.shared": "共用",
  "threadScope.automated": "自動",
  "threadScope.all": "全部",
  "threadScope.openNow": "目前開啟",
  "threadScope.sharedBy": "由 {name} 共用",
  "threadScope.sharedThread": "共用的對話串",
  "threadScope.automatedBy": "自動：{name}",
  "threadScope.automatedRun": "自動執行",
  "threadScope.empty.mine": "還沒有你自己的對話串。試試「全部」。",
  "threadScope.empty.shared": "沒有與你共用的項目。",
  "threadScope.empty.automated": "還沒有自動執行的項目。",
} satisfies MessageTable;
