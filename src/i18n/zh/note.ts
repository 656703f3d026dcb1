import type { MessageTable } from "../en";

export const note = {
  "note.title": "添加评论",
  "note.placeholder": "写给机器人的评论…",
  "note.hint": "按 Ctrl+Enter 添加",
  "note.cancel": "取消",
  "note.add": "添加",
  "note.comment": "评论",
  "note.sourceReply": "{name} 在 {time} 的回复",
  "note.sourceReplyNoTime": "{name} 的回复",
  "note.region": "标注一个区域",
  "note.regionHint": "拖动鼠标，框出你想评论的地方",
  "note.regionFailed": "无法保存截图",
} satisfies MessageTable;
