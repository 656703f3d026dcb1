import type { MessageTable } from "../en";

export const common = {
  "common.checkAgain": "Verificar novamente",
  "common.checking": "Verificando…",
  "common.save": "Salvar",
  "common.cancel": "Cancelar",
  "common.close": "Fechar",
  "common.add": "Adicionar",
  "common.delete": "Excluir",
  "common.undo": "Desfazer",
  "common.tryAgain": "Tentar novamente",
  "common.copyFailed": "Não foi possível copiar. Permita o acesso à área de transferência e tente novamente.",
  "common.dismiss": "Dispensar",
  "common.refresh": "Atualizar",
  "common.refreshFailed": "Não foi possível atualizar: {reason}",
} satisfies MessageTable;
