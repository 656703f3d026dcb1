import type { MessageTable } from "../en";

export const teamImport = {
  "teamImport.backupCopies":
    "Los bots y equipos importados se añaden como copias nuevas; los nombres repetidos se numeran.",
  "teamImport.newSection":
    "Añade un equipo nuevo para {name}. Los equipos existentes no cambian; los nombres repetidos se numeran.",
} satisfies MessageTable;
