import type { MessageTable } from "../en";

export const needsYou = {
  "needsYou.empty": "Nada precisa de você. Seus bots estão cuidando de tudo.",
  "needsYou.approvals": "Aprovações",
  "needsYou.denyAria": "Negar: {title}",
  "needsYou.allowAria": "Permitir: {title}",
  "needsYou.failedRuns": "Rotinas que não foram executadas",
  "needsYou.missed": "Perdeu o horário",
  "needsYou.failed": "Falhou",
  "needsYou.waiting": "Aguardando sua resposta",
} satisfies MessageTable;
