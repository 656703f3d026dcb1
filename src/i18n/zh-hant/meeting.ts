import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "錄製會議",
  "meeting.recordHint": "錄製會議：先轉成逐字稿，再整理成筆記",
  "meeting.writingUp": "正在整理筆記…",
  "meeting.written": "會議已轉成逐字稿。產生筆記的要求已放在訊息框中。",
  "meeting.stopAria": "停止錄製會議",
  "meeting.stopHint": "停止並取得筆記",
} satisfies MessageTable;
