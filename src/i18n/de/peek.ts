import type { MessageTable } from "../en";

export const peek = {
  "peek.computer": "Der Computer",
  "peek.working": "Arbeitet…",
  "peek.larger": "Bildschirm größer anzeigen",
  "peek.smaller": "Bildschirm kleiner anzeigen",
  "peek.screenAlt": "Bildschirm des Bots",
} satisfies MessageTable;
