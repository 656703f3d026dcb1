import type { MessageTable } from "../en";

export const search = {
  "search.messages": "Mensajes",
  "search.groups": "Grupos",
  "search.none": "Ningún mensaje coincide con «{query}».",
  "search.noneLoaded":
    "Ningún mensaje coincide con «{query}» en los hilos cargados hasta ahora. Abre un hilo anterior para buscar también en él.",
  "search.partial":
    "Solo se ha buscado en los hilos cargados hasta ahora. Abre un hilo anterior para buscar también en él.",
  "search.failed": "no se pudo buscar: {reason}",
  "search.otherVersion": "otra versión",
  "search.palette": "Paleta de comandos",
  "search.placeholder": "Buscar bots, canales, mensajes…",
  "search.empty": "Todavía no hay conversaciones",
  "search.nothing": "Ningún bot, grupo ni mensaje cargado coincide con «{query}»",
} satisfies MessageTable;
