import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "Todavía no hay bots. Crea el primero para empezar a chatear.",
  "app.empty.connecting": "Conectando con Orvane…",
  "app.empty.connectingHint":
    "Con una conexión lenta tarda un momento. Si se queda aquí, revisa tu conexión a internet.",
} satisfies MessageTable;
