import type { MessageTable } from "../en";

export const teamImport = {
  "teamImport.backupCopies":
    "Les bots et les équipes importés sont ajoutés comme nouvelles copies ; les noms en double reçoivent un numéro.",
  "teamImport.newSection":
    "Ajoute une nouvelle équipe pour {name}. Les équipes existantes restent inchangées ; les noms en double reçoivent un numéro.",
} satisfies MessageTable;
