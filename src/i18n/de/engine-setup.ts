import type { MessageTable } from "../en";

export const engineSetup = {
  "engineSetup.device.flowEnded":
    "Diese Anmeldesitzung ist nicht mehr verfügbar. Prüfe, ob dieser Browser noch als Eigentümer gekoppelt ist, und fordere dann einen neuen Code an.",
} satisfies MessageTable;
