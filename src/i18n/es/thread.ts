import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "Ese hilo ya no está aquí.",
  "thread.goneShowing": "Ese hilo ya no está aquí. Se muestra {name} en su lugar.",
  "thread.deletedElsewhere": "Este hilo se eliminó en otro lugar",
  "thread.unsentKept": "Lo que no habías enviado está ahora en el cuadro de mensaje.",
} satisfies MessageTable;
