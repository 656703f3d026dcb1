import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "Meeting aufnehmen",
  "meeting.recordHint": "Meeting aufnehmen: erst Transkript, dann Notizen",
  "meeting.writingUp": "Wird aufgeschrieben…",
  "meeting.written": "Das Meeting ist aufgeschrieben. Die Bitte um die Notizen wartet im Nachrichtenfeld.",
  "meeting.stopAria": "Aufnahme des Meetings beenden",
  "meeting.stopHint": "Beenden und Notizen erhalten",
} satisfies MessageTable;
