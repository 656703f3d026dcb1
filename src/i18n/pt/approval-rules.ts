import type { MessageTable } from "../en";

export const approvalRules = {
  "approvalRules.title": "O que precisa do seu OK",
  "approvalRules.subtitle":
    "Escolha por tipo de ação. Padrão segue o nível de aprovação; com Automático, {name} ainda confirma com você antes de enviar ou excluir qualquer coisa.",
  "approvalRules.defaultHint": "O nível de aprovação decide: {choice}",
  "approvalRules.default": "Padrão · {choice}",
  "approvalRules.choice.ask": "Perguntar",
  "approvalRules.choice.allow": "Permitir",
  "approvalRules.choice.block": "Bloquear",
  "approvalRules.kind.send": "Enviar ou publicar",
  "approvalRules.kind.delete": "Excluir",
  "approvalRules.kind.edit": "Alterar arquivos",
  "approvalRules.kind.run": "Executar comandos",
  "approvalRules.kind.web": "Abrir a web",
  "approvalRules.kind.computer": "Usar Este PC",
  "approvalRules.kind.self": "Mudar a própria configuração",
  "approvalRules.kind.other": "Todo o resto",
  "approvalRules.kind.send.detail": "E-mails, mensagens, publicações, convites",
  "approvalRules.kind.delete.detail": "Remover arquivos, registros ou mensagens",
  "approvalRules.kind.edit.detail": "Gravar e editar arquivos no computador dele",
  "approvalRules.kind.run.detail": "Programas e scripts no computador dele",
  "approvalRules.kind.web.detail": "Acessar páginas e fazer buscas",
  "approvalRules.kind.computer.detail": "Sua própria tela, seus arquivos e apps",
  "approvalRules.kind.self.detail": "As rotinas, as habilidades, o perfil e o modelo dele",
  "approvalRules.kind.other.detail": "Tudo o que não se encaixa nos tipos acima",
} satisfies MessageTable;
