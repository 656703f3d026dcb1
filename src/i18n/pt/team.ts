import type { MessageTable } from "../en";

export const team = {
  "team.create": "Criar equipe",
  "team.name": "Nome da equipe",
  "team.closeDialog": "Fechar janela da equipe",
  "team.duplicate": "Já existe uma equipe com esse nome. Use Mover bots no cartão dela.",
  "team.moveIntro": "Escolha bots existentes para mover para cá.",
  "team.createIntro": "Comece com a equipe vazia ou escolha bots existentes para mover para cá.",
  "team.moveWarning":
    "Mover muda com quem eles podem trabalhar e quais instruções compartilhadas eles leem. Os chats deles vão junto.",
  "team.existingBots": "Bots existentes",
  "team.noBots": "Não há outros bots para mover. Você pode adicionar bots depois.",
  "team.saving": "Salvando…",
  "team.move": "Mover bots",
  "team.moveTo": "Mover bots para {name}",
  "team.moveOne": "Mover 1 bot",
  "team.moveMany": "Mover {count} bots",
  "team.moveSelected": "Mover bots selecionados",
  "team.addBots": "Adicionar bots",
  "team.addBotsTo": "Adicionar bots a {name}",
  "team.renameEmpty": "Renomear equipe vazia",
  "team.renameAria": "Renomear a equipe {name}",
  "team.deleteEmpty": "Excluir equipe vazia",
  "team.deleteAria": "Excluir a equipe {name}",
  "team.deleteTitle": "Excluir a equipe {name}?",
  "team.deleteDescription":
    "Isso exclui a equipe vazia e as instruções compartilhadas dela. Isso não pode ser desfeito.",
  "team.delete": "Excluir equipe",
  "team.empty": "Nenhum bot nesta equipe ainda",
  "team.organizationHint":
    "Uma equipe define quais bots trabalham juntos e quais instruções compartilhadas eles leem.",
  "team.instructions": "Instruções compartilhadas",
  "team.instructionsTitle": "Instruções compartilhadas de {name}",
  "team.instructionsEdit": "Editar as instruções compartilhadas de {name}",
  "team.instructionsHint":
    "Instruções compartilhadas mostradas a todos os bots desta equipe no início de cada turno. Só você pode editá-las.",
  "team.instructionsClose": "Fechar instruções compartilhadas",
  "team.instructionsLoading": "Carregando instruções compartilhadas",
  "team.instructionsSave": "Salvar instruções compartilhadas",
  "team.instructionsDiscard": "Descartar as alterações não salvas nestas instruções compartilhadas?",
} satisfies MessageTable;
