import type { MessageTable } from "../en";

export const steer = {
  "steer.screen": "Enséñame la pantalla",
  "steer.status": "¿Cómo va?",
  "steer.pause": "Haz una pausa tras este paso",
  "steer.screen.say": "Enséñame lo que hay en la pantalla ahora mismo (haz una captura) y después continúa.",
  "steer.status.say": "Dime en una línea por dónde vas y después sigue.",
  "steer.pause.say": "Termina el paso en el que estás y haz una pausa: dime por dónde vas y espérame antes de seguir.",
} satisfies MessageTable;
