import type { MessageTable } from "../en";

export const inspector = {
  "inspector.views": "检查器视图",
  "inspector.run.title": "运行日志",
  "inspector.run.hint": "此对话的活动记录。命令可能会缩短显示；“事件”和“原始数据”包含记录的技术细节。",
  "inspector.run.copy": "复制已隐去敏感内容的运行日志",
  "inspector.run.copied": "已复制。分享前请检查日志；自动隐去可能会遗漏某些机密。",
  "inspector.run.copyFailed": "无法复制日志。请选中文本后手动复制。",
  "inspector.run.recent": "显示最近 {count} 条记录。",
  "inspector.run.empty": "此对话还没有活动记录。",
  "inspector.run.running": "进行中",
  "inspector.run.complete": "已完成",
  "inspector.run.failed": "失败",
  "inspector.run.observed": "已记录",
  "inspector.run.userInput": "用户输入",
  "inspector.run.screen": "已查看屏幕",
  "inspector.run.response": "已记录回复",
} satisfies MessageTable;
