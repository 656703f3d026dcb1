import type { MessageTable } from "../en";

export const peek = {
  "peek.computer": "O computador",
  "peek.working": "Trabalhando…",
  "peek.larger": "Mostrar a tela maior",
  "peek.smaller": "Mostrar a tela menor",
  "peek.screenAlt": "Tela do bot",
} satisfies MessageTable;
