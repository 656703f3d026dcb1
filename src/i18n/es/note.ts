import type { MessageTable } from "../en";

export const note = {
  "note.title": "Añadir un comentario",
  "note.placeholder": "Tu comentario para el bot…",
  "note.hint": "Ctrl+Intro para añadir",
  "note.cancel": "Cancelar",
  "note.add": "Añadir",
  "note.comment": "Comentario",
  "note.sourceReply": "Respuesta de {name} a las {time}",
  "note.sourceReplyNoTime": "Respuesta de {name}",
  "note.region": "Anotar una zona",
  "note.regionHint": "Dibuja un recuadro alrededor de lo que quieres comentar",
  "note.regionFailed": "No se pudo guardar la captura",
} satisfies MessageTable;
