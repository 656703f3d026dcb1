import type { MessageTable } from "../en";

export const common = {
  "common.checkAgain": "重新檢查",
  "common.checking": "檢查中…",
  "common.save": "儲存",
  "common.cancel": "取消",
  "common.close": "關閉",
  "common.add": "新增",
  "common.delete": "刪除",
  "common.undo": "復原",
  "common.tryAgain": "再試一次",
  "common.copyFailed": "無法複製。請允許存取剪貼簿，然後再試一次。",
  "common.dismiss": "關閉",
  "common.refresh": "重新整理",
  "common.refreshFailed": "無法重新整理：{reason}",
} satisfies MessageTable;
