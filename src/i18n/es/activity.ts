import type { MessageTable } from "../en";

export const activity = {
  "activity.title": "{name} · actividad",
  "activity.show": "Mostrar la actividad",
  "activity.close": "Cerrar la actividad",
  "activity.empty": "Nada todavía. Los pasos aparecen aquí en directo mientras el bot trabaja.",
} satisfies MessageTable;
