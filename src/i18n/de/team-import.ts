import type { MessageTable } from "../en";

export const teamImport = {
  "teamImport.backupCopies":
    "Importierte Bots und Teams kommen als neue Kopien hinzu; doppelte Namen werden nummeriert.",
  "teamImport.newSection":
    "Fügt ein neues Team für {name} hinzu. Vorhandene Teams bleiben unverändert; doppelte Namen werden nummeriert.",
} satisfies MessageTable;
