import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "Grabar una reunión",
  "meeting.recordHint": "Graba una reunión: se transcribe y después recibes las notas",
  "meeting.writingUp": "Redactando las notas…",
  "meeting.stopAria": "Dejar de grabar la reunión",
  "meeting.stopHint": "Detener y recibir las notas",
} satisfies MessageTable;
