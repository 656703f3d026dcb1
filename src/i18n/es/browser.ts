import type { MessageTable } from "../en";

export const browser = {
  "browser.notInstalled":
    "El navegador integrado todavía no está disponible en Orvane: tu bot navega por la web desde su propio equipo en la nube.",
  "browser.noEngine": "Este servidor no tiene motor de navegador.",
} satisfies MessageTable;
