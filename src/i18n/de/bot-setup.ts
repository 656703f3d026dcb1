import type { MessageTable } from "../en";

export const botSetup = {
  "botSetup.ideas": "Ideen zur Einrichtung",
  "botSetup.optional": "Optionale Möglichkeiten, diesen Bot anzupassen. Du kannst auch gleich losschreiben.",
  "botSetup.withBot": "Mit dem Bot einrichten",
  "botSetup.help": "Er stellt dir ein paar Fragen und hilft dir beim Einrichten.",
} satisfies MessageTable;
