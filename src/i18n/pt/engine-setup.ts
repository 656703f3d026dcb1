import type { MessageTable } from "../en";

export const engineSetup = {
  "engineSetup.copyCommand": "Copiar comando",
  "engineSetup.copied": "Copiado",
  "engineSetup.copy": "Copiar",
  "engineSetup.opened": "Aberto",
  "engineSetup.terminal": "Terminal",
  "engineSetup.openedHint": "Terminal aberto. Cole o comando e pressione Enter.",
  "engineSetup.terminalOpened": "Terminal aberto",
  "engineSetup.pasteHint": "Cole o comando e pressione Enter.",
  "engineSetup.copyOnOpenHint": "O comando é copiado quando o Terminal abre.",
  "engineSetup.commandCopied": "Comando copiado",
  "engineSetup.openUpdate": "Abrir atualização no Terminal",
  "engineSetup.installing": "Baixando e verificando…",
  "engineSetup.downloadNote": "Download de {mb} MB do Google. O Orvane Zoravar o verifica antes de usar.",
  "engineSetup.startingGoogle": "Iniciando login do Google…",
  "engineSetup.openGoogleAgain": "Abrir o login do Google novamente",
  "engineSetup.signInGoogle": "Entrar com o Google",
  "engineSetup.antigravitySlow":
    "O Antigravity pode levar até 90 segundos para iniciar. O navegador será aberto quando ele estiver pronto.",
  "engineSetup.finishedSignIn": "Concluí o login",
  "engineSetup.otherComputer": "Fazendo login em outro computador?",
  "engineSetup.otherComputerHint":
    "Depois que o Google redirecionar para uma página que não carrega, cole aqui a URL completa dessa página.",
  "engineSetup.sending": "Enviando…",
  "engineSetup.sendRedirect": "Enviar redirecionamento ao servidor",
  "engineSetup.googleNoLink": "O login do Google não devolveu um link.",
  "engineSetup.signInTitle": "Entrar em {name}",
  "engineSetup.installTitle": "Instalar {name}",
  "engineSetup.managedSignIn":
    "Cada mecanismo Antigravity tem a própria conta do Google. O login seguro é concluído no navegador.",
  "engineSetup.terminalSignIn":
    "Conclua o login da conta no Terminal. Depois, abra este menu novamente e verificaremos outra vez.",
  "engineSetup.injectDesc":
    "Instale o agente uma vez e você poderá executá-lo com modelos locais — sem login na nuvem.",
  "engineSetup.managedDesc":
    "O Orvane Zoravar instala o próprio runtime verificado do Antigravity. Ele é separado do app Antigravity e da CLI agy; instale-o aqui, entre com o Google e esta lista de modelos será atualizada a partir da sua conta.",
  "engineSetup.installDesc":
    "Instale o app de linha de comando uma vez. Os modelos aparecerão aqui assim que ele estiver pronto.",
  "engineSetup.installDescSignIn":
    "Instale o app de linha de comando uma vez. Os modelos aparecerão aqui assim que ele estiver pronto; talvez seja preciso fazer login depois.",
  "engineSetup.notReady": "{name} não está pronto",
  "engineSetup.noReason": "Este mecanismo não está disponível aqui.",
  "engineSetup.openSignIn": "Abrir login no Terminal",
  "engineSetup.openInstall": "Abrir instalação no Terminal",
  "engineSetup.noInstaller":
    "Não há um instalador de uma linha para esta plataforma. Use o guia de configuração abaixo.",
  "engineSetup.serverInstall": "Instalar {name} neste servidor",
  "engineSetup.serverUpdate": "Atualizar {name} neste servidor",
  "engineSetup.serverInstalling": "Instalando no servidor. Isso pode levar um minuto.",
  "engineSetup.serverInstalled": "Instalado. Verificando o mecanismo.",
  "engineSetup.serverInstallDesc":
    "O Orvane Zoravar instala o app de linha de comando no computador em que ele roda, com o próprio usuário e na própria pasta. Não é preciso terminal; talvez seja preciso fazer login depois.",
  "engineSetup.serverUpdateDesc":
    "O Orvane Zoravar atualiza o app de linha de comando no computador em que ele roda. Não é preciso terminal.",
  "engineSetup.preferTerminal": "Prefere um terminal?",
  "engineSetup.needsNode": "Instale o Node.js primeiro. O comando usa {npm}, que vem com ele.",
  "engineSetup.viewGuide": "Ver guia de configuração",
  "engineSetup.device.description":
    "Conecte sua conta do ChatGPT ao Codex neste servidor. Conclua o login no seu próprio navegador; não é preciso terminal nem compartilhar senha.",
  "engineSetup.device.start": "Conectar ChatGPT",
  "engineSetup.device.starting": "Obtendo seu código de login…",
  "engineSetup.device.enterCode": "Digite este código de uso único na página de login da OpenAI:",
  "engineSetup.device.copyCode": "Copiar código de login",
  "engineSetup.device.openChatGPT": "Abrir login do ChatGPT",
  "engineSetup.device.waiting": "Esperando você concluir o login…",
  "engineSetup.device.expires": "O código expira às {time}",
  "engineSetup.device.security":
    "Digite somente um código que você pediu aqui. Isso faz o login do Codex no servidor e usa os limites da sua conta. Sua senha fica com a OpenAI; as credenciais ficam neste servidor.",
  "engineSetup.device.enableHint":
    "Talvez o login por código de dispositivo precise ser ativado nas configurações de segurança do ChatGPT ou pelo administrador do seu espaço de trabalho.",
  "engineSetup.device.connected": "ChatGPT conectado. Seus modelos estão sendo atualizados.",
  "engineSetup.device.connectedAccount": "ChatGPT conectado neste servidor",
  "engineSetup.device.signOut": "Sair do ChatGPT",
  "engineSetup.device.signingOut": "Saindo…",
  "engineSetup.device.signOutTitle": "Sair do ChatGPT neste servidor?",
  "engineSetup.device.signOutHint":
    "Isso remove o login do ChatGPT que o Codex armazena neste servidor. Novas tarefas do ChatGPT precisam de uma conta conectada. Pare as tarefas do Codex em execução antes de trocar de conta; sair não cancela o trabalho já em andamento.",
  "engineSetup.device.signOutAssigned":
    "Bots que usam esta conexão do Codex: {count}. Sair não cancela as tarefas em execução.",
  "engineSetup.device.cancel": "Cancelar login",
  "engineSetup.device.cancelling": "Cancelando…",
  "engineSetup.device.cancelled": "Login cancelado. Você pode pedir um novo código quando quiser.",
  "engineSetup.device.expired": "Este código expirou. Peça um novo código para tentar novamente.",
  "engineSetup.device.failed":
    "Não foi possível concluir o login. Tente novamente ou verifique a instalação do Codex no servidor.",
  "engineSetup.device.invalidChallenge":
    "O Codex não devolveu um link e um código válidos de login da OpenAI. Cancele e tente novamente.",
  "engineSetup.device.flowEnded":
    "Esta sessão de login não está mais disponível. Verifique se este navegador ainda está pareado como proprietário e peça um novo código.",
  "engineSetup.claude.description":
    "Entre no Claude Code neste servidor com sua própria assinatura do Claude. Abra a página de login da Anthropic no navegador, faça login e cole aqui o código que ela mostrar. Sem terminal e sem compartilhar senha.",
  "engineSetup.claude.start": "Entrar no Claude",
  "engineSetup.claude.starting": "Preparando login…",
  "engineSetup.claude.open": "Abrir a página de login do Claude",
  "engineSetup.claude.codeLabel": "Cole o código dessa página",
  "engineSetup.claude.finish": "Concluir login",
  "engineSetup.claude.finishing": "Verificando com o Claude Code…",
  "engineSetup.claude.security":
    "Cole somente um código de um login que você iniciou aqui. Ele é entregue uma única vez ao Claude Code neste servidor e nunca é armazenado; sua senha fica com a Anthropic. Os bots deste servidor compartilham os limites de uso da sua assinatura.",
  "engineSetup.claude.connected": "Claude conectado. Seus modelos estão sendo atualizados.",
  "engineSetup.claude.connectedAccount": "Claude conectado neste servidor",
  "engineSetup.claude.invalidChallenge":
    "O Claude Code não devolveu um link válido de login da Anthropic. Cancele e tente novamente.",
} satisfies MessageTable;
