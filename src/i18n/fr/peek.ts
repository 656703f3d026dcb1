import type { MessageTable } from "../en";

export const peek = {
  "peek.computer": "L’ordinateur",
  "peek.working": "Au travail…",
  "peek.larger": "Agrandir l’écran",
  "peek.smaller": "Réduire l’écran",
  "peek.screenAlt": "L’écran du bot",
} satisfies MessageTable;
