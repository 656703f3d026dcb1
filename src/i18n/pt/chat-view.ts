import type { MessageTable } from "../en";

export const chatView = {
  "chatView.newMessages": "Novo",
  "chatView.newMessagesAria": "Novas mensagens",
  "chatView.stopped": "Parado",
  "chatView.error.details": "Detalhes",
  "chatView.error.unreachable": "Não foi possível acessar o Orvane. Verifique sua conexão e tente de novo.",
  "chatView.error.rateLimited": "Muitas solicitações no momento. Aguarde um pouco e tente de novo.",
  "chatView.error.busy": "O serviço está ocupado. Tente de novo em instantes.",
  "chatView.error.connection": "A conexão caiu. Tente de novo.",
  "chatView.error.timeout": "Demorou demais. Tente de novo.",
  "chatView.error.access": "O acesso foi recusado. Verifique o login e tente de novo.",
  "chatView.error.notFound": "Não foi encontrado. Pode ter sido removido.",
  "chatView.error.tooLarge": "É grande demais para enviar.",
  "chatView.error.server": "Algo deu errado do outro lado. Tente de novo.",
  "chatView.error.generic": "Algo deu errado. Tente de novo.",
} satisfies MessageTable;
