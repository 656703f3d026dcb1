import type { MessageTable } from "../en";

export const botSetup = {
  "botSetup.ideas": "Ideas de configuración",
  "botSetup.optional": "Formas opcionales de personalizar este bot. Puedes empezar a chatear ya.",
  "botSetup.withBot": "Configurarlo con el bot",
  "botSetup.help": "Te hace unas preguntas y te ayuda a configurarlo.",
} satisfies MessageTable;
