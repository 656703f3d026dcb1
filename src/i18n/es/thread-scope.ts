import type { MessageTable } from "../en";

export const threadScope = {
  "threadScope.label": "Qué hilos mostrar",
  "threadScope.mine": "Míos",
  "threadScope.shared": "Compartidos",
  "threadScope.automated": "Automáticos",
  "threadScope.all": "Todos",
  "threadScope.openNow": "Abierto ahora",
  "threadScope.sharedBy": "Compartido por {name}",
  "threadScope.sharedThread": "Hilo compartido",
  "threadScope.automatedBy": "Automático: {name}",
  "threadScope.automatedRun": "Ejecución automática",
  "threadScope.empty.mine": "Todavía no tienes ninguno. Prueba con Todos.",
  "threadScope.empty.shared": "No hay nada compartido contigo.",
  "threadScope.empty.automated": "Todavía no hay ejecuciones automáticas.",
} satisfies MessageTable;
