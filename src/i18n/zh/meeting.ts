import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "录制会议",
  "meeting.recordHint": "录制会议：先转写，再生成纪要",
  "meeting.writingUp": "正在整理纪要…",
  "meeting.written": "会议已转成文字。生成纪要的请求已放在消息框中。",
  "meeting.stopAria": "停止录制会议",
  "meeting.stopHint": "停止并生成纪要",
} satisfies MessageTable;
