import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed":
    "Tu bot se creó, pero su plantilla no se pudo aplicar por completo. Revisa sus instrucciones en los ajustes: {error}",
  "newBot.intro": "Empieza con una función ya preparada o desde cero. Después puedes cambiarlo todo.",
  "newBot.blank": "Bot en blanco",
  "newBot.blankDescription": "Sin instrucciones previas. Envíale /setup para dar forma a su función.",
} satisfies MessageTable;
