import type { MessageTable } from "../en";

export const steer = {
  "steer.screen": "Mostre a tela",
  "steer.status": "Como está indo?",
  "steer.pause": "Pause depois deste passo",
  "steer.screen.say": "Mostre o que está na tela agora (faça uma captura de tela) e depois continue.",
  "steer.status.say": "Diga em uma linha em que ponto você está e depois continue.",
  "steer.pause.say":
    "Termine o passo em que você está e depois pause: diga em que ponto está e espere por mim antes de continuar.",
} satisfies MessageTable;
