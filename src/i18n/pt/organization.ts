import type { MessageTable } from "../en";

export const organization = {
  "organization.additive":
    "Os modelos da empresa são adicionados aos seus modelos pessoais e locais existentes. Esses modelos e contas continuam disponíveis.",
  "organization.privacy":
    "Conectar não envia seu histórico de chats. Os pedidos enviados aos modelos da empresa passam pelo gateway da sua organização.",
  "organization.zoravarOnly": "Conecte uma organização no app para computador neste computador.",
  "organization.loading": "Carregando conexão da organização…",
  "organization.loadFailed": "Não foi possível carregar a conexão da organização. Tente Atualizar.",
  "organization.actionFailed": "Não foi possível concluir esta ação. Atualize a conexão e tente novamente.",
  "organization.signInHelp": "Use seu e-mail de trabalho para entrar com segurança pelo navegador.",
  "organization.address": "URL personalizada do portal Admin",
  "organization.signIn": "Entrar com sua organização",
  "organization.working": "Abrindo o navegador…",
  "organization.advanced": "Avançado",
  "organization.advancedHelp": "Use um endereço personalizado somente se sua organização tiver fornecido um.",
  "organization.browserConsent":
    "Conclua o login no navegador. O Orvane Zoravar se conectará automaticamente quando você terminar.",
  "organization.customSignIn": "Entrar no Admin personalizado",
  "organization.securityDetails": "Detalhes de segurança",
  "organization.securityDetailsHelp": "Você pode comparar este código com o que aparece no navegador.",
  "organization.code": "Código de verificação",
  "organization.cancel": "Cancelar login",
  "organization.reauth":
    "O acesso da empresa precisa de um novo login. Desconecte abaixo e entre novamente. Os modelos pessoais e locais continuam disponíveis.",
  "organization.modelHelp":
    "Escolha uma opção da empresa no seletor de modelos para usar o acesso da organização. O acesso aos modelos da empresa é gerenciado pela sua organização.",
  "organization.managedEngine":
    "Esta conexão da empresa é gerenciada pela sua organização. Para atualizá-la ou desconectá-la, abra Configurações → Organização. Suas contas pessoais de provedores são separadas.",
  "organization.engineUnavailable":
    "O acesso da empresa está indisponível. Verifique a conexão da sua organização e a instalação do mecanismo pessoal correspondente; não entre em uma conta pessoal aqui.",
  "organization.modelCount": "Modelos aprovados: {count}",
  "organization.notConfigured": "Não configurado",
  "organization.noModels":
    "Nenhum modelo da empresa está disponível ainda. Peça ao administrador da sua organização que configure o acesso.",
  "organization.disconnectTitle": "Desconectar a organização?",
  "organization.disconnectWarning":
    "Isso remove o acesso da empresa deste computador e interrompe as interações da empresa em andamento. Seus chats, contas pessoais e modelos locais permanecem. As interações da empresa não passarão para a cobrança pessoal.",
  "organization.keepConnection": "Manter conexão",
  "organization.disconnectConfirm": "Desconectar da organização",
  "organization.disconnect": "Desconectar…",
  "organization.refresh": "Atualizar",
  "organization.unavailable":
    "O acesso da organização está indisponível no momento. Seus modelos pessoais e locais não mudaram.",
  "organization.expires": "Expira em {date}",
} satisfies MessageTable;
