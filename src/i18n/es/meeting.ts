import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "Grabar una reunión",
  "meeting.recordHint": "Graba una reunión: se transcribe y después recibes las notas",
  "meeting.writingUp": "Redactando las notas…",
  "meeting.written": "La reunión ya está transcrita. La petición de las notas espera en el cuadro de mensaje.",
  "meeting.stopAria": "Dejar de grabar la reunión",
  "meeting.stopHint": "Detener y recibir las notas",
} satisfies MessageTable;
