export const meeting = {
  "meeting.record": "Record a meeting",
  "meeting.recordHint": "Record a meeting: transcribe it, then get notes",
  "meeting.writingUp": "Writing it up…",
  "meeting.stopAria": "Stop recording the meeting",
  "meeting.stopHint": "Stop and get notes",
} as const;
