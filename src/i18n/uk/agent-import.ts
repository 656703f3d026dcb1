import type { MessageTable } from "../en";

export const agentImport = {
  "agentImport.title": "Імпортувати з Grok Bot",
  "agentImport.description": "Перенесіть своїх агентів із Grok Bot: інструкції, аватари, навички, рутини та спогади.",
} satisfies MessageTable;
