import type { MessageTable } from "../en";

export const teamImport = {
  "teamImport.backupCopies":
    "Os bots e as equipes importados são adicionados como novas cópias; nomes repetidos recebem um número.",
  "teamImport.newSection":
    "Adiciona uma nova equipe para {name}. As equipes existentes não mudam; nomes repetidos recebem um número.",
} satisfies MessageTable;
