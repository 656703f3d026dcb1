import type { MessageTable } from "../en";

export const place = {
  "place.cloud": "Ordenador en la nube",
  "place.vm": "VM local",
  "place.local": "Este ordenador",
  "place.browser": "Navegador",
  "place.auto": "Automático",
  "place.off": "Desactivado",
  "place.chipTitle": "Dónde trabaja este hilo",
  "place.chipAria": "Este hilo trabaja en: {place}",
  "place.pinnedHere": "Elegido para este hilo",
  "place.fromBot": "Elegido por el bot",
  "place.live": "En uso ahora",
  "place.busy": "Espera a que termine el turno en curso para cambiarlo.",
  "place.offHint": "El bot trabaja sin ordenador. Cámbialo en sus ajustes.",
  "place.followBot": "Igual que el bot",
  "place.followBotDetail": "Usa el ajuste del propio bot, ahora: {place}",
  "place.unavailable": "Todavía sin configurar",
  "place.pinnedNote": "Esta conversación está fijada a este lugar: {place}. Cámbialo desde el cuadro de mensaje.",
} satisfies MessageTable;
