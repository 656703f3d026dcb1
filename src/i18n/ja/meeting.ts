import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "会議を録音",
  "meeting.recordHint": "会議を録音：文字起こしをして、メモを作成します",
  "meeting.writingUp": "まとめています…",
  "meeting.written": "会議の文字起こしが終わりました。メモの依頼文はメッセージ欄にあります。",
  "meeting.stopAria": "会議の録音を停止",
  "meeting.stopHint": "停止してメモを作成",
} satisfies MessageTable;
