import type { MessageTable } from "../en";

export const search = {
  "search.messages": "Mensagens",
  "search.groups": "Grupos",
  "search.none": "Nenhuma mensagem corresponde a “{query}”.",
  "search.noneLoaded":
    "Nenhuma mensagem corresponde a “{query}” nas conversas carregadas até agora. Abra uma conversa mais antiga para pesquisar nela também.",
  "search.partial":
    "A pesquisa incluiu apenas as conversas carregadas até agora. Abra uma conversa mais antiga para pesquisar nela também.",
  "search.failed": "não foi possível pesquisar: {reason}",
  "search.otherVersion": "outra versão",
  "search.palette": "Paleta de comandos",
  "search.placeholder": "Pesquisar bots, grupos, mensagens…",
  "search.empty": "Ainda não há conversas",
  "search.nothing": "Nenhum bot, grupo ou mensagem carregada corresponde a “{query}”",
} satisfies MessageTable;
