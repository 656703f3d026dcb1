import type { MessageTable } from "../en";

export const noEngines = {
  "noEngines.title": "Instala un motor de IA para empezar",
  "noEngines.intro":
    "{app} no incluye un modelo propio: tus bots funcionan con una CLI de IA instalada en este equipo, con tu inicio de sesión actual. Configura cualquiera de estas y tus bots cobrarán vida.",
} satisfies MessageTable;
