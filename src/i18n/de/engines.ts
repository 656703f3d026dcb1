import type { MessageTable } from "../en";

export const engines = {
  "engines.cloud": "Cloud",
  "engines.local": "Lokal",
} satisfies MessageTable;
