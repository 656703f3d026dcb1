import type { MessageTable } from "../en";

export const steer = {
  "steer.screen": "Zeig mir den Bildschirm",
  "steer.status": "Wie läuft’s?",
  "steer.pause": "Nach diesem Schritt pausieren",
  "steer.screen.say": "Zeig mir, was gerade auf dem Bildschirm ist (mach einen Screenshot), und mach dann weiter.",
  "steer.status.say": "Sag mir in einem Satz, wie weit du bist, und mach dann weiter.",
  "steer.pause.say":
    "Beende den Schritt, an dem du gerade bist, und mach dann Pause: Sag mir, wie weit du bist, und warte auf mich, bevor du weitermachst.",
} satisfies MessageTable;
