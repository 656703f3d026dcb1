import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "Todavía no hay bots. Crea el primero para empezar a chatear.",
  "app.empty.connecting": "Conectando con Orvane…",
  "app.empty.connectingHint":
    "Con una conexión lenta tarda un momento. Si se queda aquí, revisa tu conexión a internet.",
  "app.updated": "Orvane se ha actualizado. Recarga la página para continuar. Tus mensajes sin enviar se conservan.",
  "app.reload": "Recargar",
  "app.partMissing": "No se pudo cargar esta parte de Orvane. Revisa tu conexión o recarga la página.",
} satisfies MessageTable;
