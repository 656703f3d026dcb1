import type { MessageTable } from "../en";

export const noEngines = {
  "noEngines.title": "Installiere eine KI-Engine, um loszulegen",
  "noEngines.intro":
    "{app} bringt kein eigenes Modell mit — deine Bots laufen auf einer KI-CLI, die auf diesem Computer installiert ist, mit deiner vorhandenen Anmeldung. Richte eine davon ein, und deine Bots erwachen zum Leben.",
} satisfies MessageTable;
