import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "Enregistrer une réunion",
  "meeting.recordHint": "Enregistrer une réunion : elle est transcrite, puis vous recevez des notes",
  "meeting.writingUp": "Rédaction des notes…",
  "meeting.written": "La réunion est retranscrite. La demande de notes attend dans la zone de message.",
  "meeting.stopAria": "Arrêter l’enregistrement de la réunion",
  "meeting.stopHint": "Arrêter et obtenir les notes",
} satisfies MessageTable;
