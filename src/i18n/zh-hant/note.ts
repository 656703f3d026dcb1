import type { MessageTable } from "../en";

export const note = {
  "note.title": "新增註解",
  "note.placeholder": "給機器人的註解…",
  "note.hint": "按 Ctrl+Enter 新增",
  "note.cancel": "取消",
  "note.add": "新增",
  "note.comment": "註解",
  "note.sourceReply": "{name} 在 {time} 的回覆",
  "note.sourceReplyNoTime": "{name} 的回覆",
  "note.region": "標註區域",
  "note.regionHint": "拖曳出方框，框住你想註解的地方",
  "note.regionFailed": "無法儲存快照",
} satisfies MessageTable;
