import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Deixe este turno terminar primeiro",
  "ruleNote.undoHint": "Pedir ao bot que deixe isto como estava",
  "ruleNote.undoSent": "Pedido para desfazer enviado",
  "ruleNote.refused": "Você disse não, então {name} parou aqui",
  "ruleNote.blocked": "Bloqueado pelas suas regras: {action} — {name} parou aqui",
  "ruleNote.carryOn": "Envie uma mensagem para continuar de outro jeito.",
  "ruleNote.modelGone": "{model} não pôde rodar aqui, então esta conversa voltou ao modelo de {name}",
  "ruleNote.sendAgain": "Envie sua mensagem de novo para continuar.",
  "ruleNote.action.delete": "Excluir algo",
  "ruleNote.action.send": "Enviar algo",
  "ruleNote.action.run": "Executar um comando",
  "ruleNote.action.computer": "Usar seu computador",
  "ruleNote.action.self": "Alterar a própria configuração",
  "ruleNote.action.edit": "Alterar um arquivo",
  "ruleNote.action.web": "Abrir uma página da web",
} satisfies MessageTable;
