export const meeting = {
  "meeting.record": "Record a meeting",
  "meeting.recordHint": "Record a meeting: transcribe it, then get notes",
  "meeting.writingUp": "Writing it up…",
  "meeting.written": "The meeting is written up. The request for its notes waits in the message box.",
  "meeting.stopAria": "Stop recording the meeting",
  "meeting.stopHint": "Stop and get notes",
} as const;
