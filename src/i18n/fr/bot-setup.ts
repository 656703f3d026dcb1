import type { MessageTable } from "../en";

export const botSetup = {
  "botSetup.ideas": "Idées de configuration",
  "botSetup.optional":
    "Des façons facultatives de personnaliser ce bot. Vous pouvez commencer à discuter dès maintenant.",
  "botSetup.withBot": "Configurer avec le bot",
  "botSetup.help": "Il pose quelques questions et vous aide à tout configurer.",
} satisfies MessageTable;
