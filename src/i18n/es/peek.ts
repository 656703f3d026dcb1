import type { MessageTable } from "../en";

export const peek = {
  "peek.computer": "El equipo",
  "peek.working": "Trabajando…",
  "peek.larger": "Mostrar la pantalla más grande",
  "peek.smaller": "Mostrar la pantalla más pequeña",
  "peek.screenAlt": "La pantalla del bot",
} satisfies MessageTable;
