import type { MessageTable } from "../en";

export const common = {
  "common.checkAgain": "重新检查",
  "common.checking": "检测中…",
  "common.save": "保存",
  "common.cancel": "取消",
  "common.close": "关闭",
  "common.add": "添加",
  "common.delete": "删除",
  "common.undo": "撤销",
  "common.tryAgain": "重试",
  "common.copyFailed": "无法复制。请允许访问剪贴板，然后重试。",
  "common.dismiss": "忽略",
  "common.refresh": "刷新",
  "common.refreshFailed": "无法刷新：{reason}",
} satisfies MessageTable;
