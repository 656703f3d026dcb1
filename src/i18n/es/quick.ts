import type { MessageTable } from "../en";

export const quick = {
  "quick.title": "Cambiar de conversación",
  "quick.placeholder": "Ir a un bot o equipo…",
  "quick.none": "Ninguna conversación coincide.",
  "quick.empty": "Todavía no hay mensajes",
  "quick.you": "Tú",
  "quick.hint": "↑↓←→ para moverte · Intro para abrir · Esc para cerrar",
} satisfies MessageTable;
