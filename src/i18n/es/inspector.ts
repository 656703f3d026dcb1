import type { MessageTable } from "../en";

export const inspector = {
  "inspector.views": "Vistas del inspector",
  "inspector.run.title": "Registro de ejecución",
  "inspector.run.hint":
    "Actividad registrada de esta conversación. Los comandos pueden aparecer acortados; Events y Raw contienen los detalles técnicos registrados.",
  "inspector.run.copy": "Copiar el registro con los datos sensibles ocultos",
  "inspector.run.copied":
    "Copiado. Revisa el registro antes de compartirlo; puede que no se hayan ocultado todos los secretos.",
  "inspector.run.copyFailed": "No se pudo copiar el registro. Selecciona el texto para copiarlo a mano.",
  "inspector.run.recent": "Se muestran las últimas {count} entradas.",
  "inspector.run.empty": "Todavía no hay actividad registrada en esta conversación.",
  "inspector.run.running": "En curso",
  "inspector.run.complete": "Completado",
  "inspector.run.failed": "Con errores",
  "inspector.run.observed": "Registrado",
  "inspector.run.userInput": "Entrada del usuario",
  "inspector.run.screen": "Pantalla observada",
  "inspector.run.response": "Respuesta registrada",
} satisfies MessageTable;
