import type { MessageTable } from "../en";

export const starterBots = {
  "starterBots.assistant.title": "Assistente geral",
  "starterBots.assistant.description": "Responde a perguntas, redige textos e assume o que você passar.",
  "starterBots.inbox.title": "Triagem de e-mails",
  "starterBots.inbox.description":
    "Lê sua caixa de entrada, sinaliza o que precisa de você e redige respostas para aprovação.",
  "starterBots.research.title": "Pesquisa",
  "starterBots.research.description": "Vasculha a web e seus arquivos e volta com um resumo com fontes.",
  "starterBots.coder.title": "Parceiro de programação",
  "starterBots.coder.description": "Trabalha em uma pasta de projeto: lê, edita, executa testes e explica as mudanças.",
  "starterBots.community.title": "Monitor de comunidades",
  "starterBots.community.description":
    "Acompanha Discord, Slack ou fóruns e relata o que importa, em horários marcados.",
  "starterBots.ops.title": "Operações",
  "starterBots.ops.description": "Mantém agendas, tarefas e retornos em andamento; avisa você antes que algo atrase.",
} satisfies MessageTable;
