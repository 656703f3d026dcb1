import type { MessageTable } from "../en";

export const onboarding = {
  "onboarding.welcome": "Boas-vindas ao {app}",
  "onboarding.intro": "Bots que fazem trabalho de verdade no próprio computador. Como seus bots devem chamar você?",
  "onboarding.name": "Seu nome",
  "onboarding.continue": "Continuar",
  "onboarding.maybeLater": "Talvez mais tarde",
  "onboarding.skip": "Pular por enquanto",
  "onboarding.skipTour": "Pular o tour",
  "onboarding.back": "Voltar",
  "onboarding.progress": "Etapa {current} de {total}",
  "onboarding.dialog": "Tour de boas-vindas",
  "onboarding.profile.error": "Não foi possível salvar seus dados. Tente novamente ou escolha Talvez mais tarde.",
  "onboarding.engines.error": "Não foi possível verificar suas conexões de IA. Tente novamente.",
  "onboarding.engines.title": "Seus mecanismos",
  "onboarding.engines.intro":
    "Os bots funcionam com ferramentas de IA instaladas neste computador — veja o que encontramos.",
  "onboarding.engines.ready": "Pronto",
  "onboarding.engines.needsSetup": "Precisa ser configurado",
  "onboarding.engines.readyCount": "Prontos: {count}",
  "onboarding.engines.setupCount": "A configurar: {count}",
  "onboarding.engines.allReady": "Está tudo pronto. Seus bots podem começar agora mesmo.",
  "onboarding.tour.error": "Não foi possível salvar seu progresso. Tente novamente ou pule o tour.",
  "onboarding.tour.progress": "Etapa {current} de {total}",
  "onboarding.tour.skip": "Pular o tour",
  "onboarding.tour.finish": "Concluir",
  "onboarding.tour.next": "Avançar",
  "onboarding.tour.composer":
    "É aqui que você fala com seus bots. Digite qualquer coisa e pressione Enter. Cada chat é um agente de verdade no seu próprio computador.",
  "onboarding.tour.model":
    "Cada bot tem o próprio cérebro. Esta etiqueta mostra o modelo; clique nela para trocar, mesmo no meio da conversa.",
  "onboarding.tour.computer":
    "Os bots têm mãos. Este botão abre o painel Computador, onde você vê o bot trabalhar. Vamos abri-lo.",
  "onboarding.tour.computer-browser":
    "O espaço de trabalho do bot. Alterne aqui entre a área de trabalho e o navegador dele; é no Navegador que ele lê a web e preenche formulários para você.",
  "onboarding.tour.tools": "O menu Ferramentas. É nele que ficam Apps conectados e Automações. Vamos abri-lo.",
  "onboarding.tour.apps": "Apps conectados. Gmail, Slack, GitHub, Notion e centenas de outros. Vamos dar uma olhada.",
  "onboarding.tour.apps-panel":
    "O marketplace. Faça login em um app uma vez e todos os bots poderão usá-lo como ferramenta. Vamos fechar isto e seguir.",
  "onboarding.tour.automations":
    "Automações. Bots que rodam em horários marcados ou quando um webhook chama. Vamos abrir.",
  "onboarding.tour.automations-page":
    "Um calendário. Solte um bot em um horário e ele roda sozinho; o resultado chega no chat dele. Avançar leva você de volta ao chat.",
  "onboarding.tour.done":
    "Esse foi o tour, e você está de volta ao chat. Seu celular, o terminal e todo o resto ficam em Configurações. Repita este tour quando quiser em Configurações → Geral.",
  "onboarding.perms.title": "Permissões",
  "onboarding.perms.intro": "Opcionais e usadas somente quando você pede o recurso.",
  "onboarding.perms.mic": "Microfone e fala",
  "onboarding.perms.micDetail": "Ditado por voz na caixa de mensagem, transcrito no próprio dispositivo.",
  "onboarding.perms.openSettings": "Abrir Configurações",
  "onboarding.perms.enable": "Ativar",
  "onboarding.reel.next": "Avançar",
  "onboarding.reel.title": "O que seus bots podem fazer",
  "onboarding.reel.scenes": "Cenas",
  "onboarding.card.custom": "Ou digite sua própria resposta…",
  "onboarding.spot.gotIt": "Entendi",
  "onboarding.spot.composer": "É aqui que você fala com seus bots. ⌘K encontra qualquer bot, sala ou mensagem.",
  "onboarding.spot.model":
    "Este bot funciona com o mecanismo mostrado aqui. Troque o modelo dele quando quiser, mesmo no meio da conversa.",
  "onboarding.spot.approval":
    "Comandos de shell e edições de arquivos chegam em cartões como este. Permita ou negue. Nada arriscado é executado sem você.",
  "onboarding.spot.connector":
    "Quando um bot precisa de um app que você não conectou, ele pede aqui. Faça login uma vez no navegador e todos os bots poderão usá-lo.",
  "onboarding.phone.title": "Seu celular",
  "onboarding.phone.intro":
    "O Orvane Mobile leva seus agentes, conversas e aprovações para o celular ou tablet. Baixe agora ou depois pelo menu na parte de baixo da barra lateral.",
  "onboarding.phone.android": "Android · Google Play",
  "onboarding.phone.ios": "iPhone e iPad · beta no TestFlight",
  "onboarding.phone.continue": "Continuar",
  "onboarding.phone.skip": "Pular por enquanto",
  "onboarding.reel.agents.title": "Cada chat é um agente de verdade",
  "onboarding.reel.agents.body":
    "Cada bot na barra lateral roda no seu próprio computador, com modelo, memória e personalidade próprios. Fale com eles como fala com seus contatos.",
  "onboarding.reel.hands.title": "Eles têm mãos",
  "onboarding.reel.hands.body":
    "Cada bot pode ter um computador, apps conectados e uma voz. Abra o painel Computador e veja o bot trabalhar, ou assuma o controle.",
  "onboarding.reel.apps.title": "Apps conectados",
  "onboarding.reel.apps.body":
    "Gmail, Slack, GitHub, Notion e centenas de outros. Faça login uma vez e todos os bots poderão usá-los como ferramentas. Se um bot precisar de um que você não conectou, ele pede no próprio chat.",
  "onboarding.reel.channels.title": "Reúna bots em uma sala",
  "onboarding.reel.channels.body":
    "Um canal reúne vários bots e você. Mencione um deles com @ para escolher quem responde. Mantenha separados o trabalho, a vida pessoal e cada projeto.",
  "onboarding.reel.automations.title": "Programe e esqueça",
  "onboarding.reel.automations.body":
    "Solte um bot no calendário e ele roda sozinho. Dê um endereço de webhook a outro app e o bot acorda quando for chamado.",
  "onboarding.reel.terminal.title": "Use também pelo terminal",
  "onboarding.reel.terminal.body":
    "Os mesmos bots, conversas e rotinas estão no app web — continue em qualquer dispositivo.",
  "onboarding.bot.title": "Conheça seu colega de equipe",
  "onboarding.you.title": "Conhecendo você",
  "onboarding.learned.title": "O que aprendi",
  "onboarding.bot.intro":
    "Dê a ele um nome, uma cor e uma coisa que ele deva sempre ter em mente. Tudo isso pode ser mudado depois nas configurações dele.",
  "onboarding.bot.name": "Nome do bot",
  "onboarding.bot.color": "Cor",
  "onboarding.bot.colorAria": "Cor: {color}",
  "onboarding.bot.soul": "Uma instrução permanente",
  "onboarding.bot.soulPlaceholder": "Dê respostas curtas e mostre como chegou a elas.",
  "onboarding.bot.finish": "Concluir",
  "onboarding.bot.saving": "Salvando…",
  "onboarding.bot.error": "Não foi possível salvar o bot. Conclua mesmo assim e edite-o depois nas configurações dele.",
  "onboarding.bot.finishAnyway": "Concluir mesmo assim",
  "onboarding.you.intro":
    "{name} quer saber um pouco sobre você para acertar já na primeira tarefa. Responda só o que quiser.",
  "onboarding.you.nameLabel": "Como {name} deve chamar você?",
  "onboarding.you.namePlaceholder": "Seu nome",
  "onboarding.you.roleLabel": "O que você faz?",
  "onboarding.you.rolePlaceholder": "ex.: tenho uma pequena padaria",
  "onboarding.you.focusLabel": "Em que o bot deve ajudar primeiro?",
  "onboarding.you.focusAria": "Em que ajudar primeiro",
  "onboarding.you.ownPlaceholder": "Outra coisa…",
  "onboarding.you.ownAria": "Outra coisa em que ajudar",
  "onboarding.you.addOwn": "Adicionar",
  "onboarding.you.updatesLabel": "Como você prefere as atualizações?",
  "onboarding.you.updatesAria": "Como você prefere as atualizações",
  "onboarding.you.updatesShort": "Curtas e diretas",
  "onboarding.you.updatesDetailed": "Com todos os detalhes",
  "onboarding.learned.yourTeammate": "Seu colega de equipe",
  "onboarding.learned.heard": "Veja o que aprendi sobre você. Risque o que eu entendi errado — vou lembrar do resto.",
  "onboarding.learned.nothing":
    "Sem problema — vou aprendendo no caminho. Você pode me contar sobre você quando quiser, é só dizer “lembre que…”",
  "onboarding.learned.listAria": "O que aprendi",
  "onboarding.learned.forgetAria": "Esquecer: {line}",
  "onboarding.learned.forget": "Esquecer isto",
  "onboarding.learned.saved": "Salvo nas instruções de {name}. Mude quando quiser no perfil dele.",
  "onboarding.learned.failed": "Não foi possível salvar. Tente novamente, ou conclua e conte a {name} no chat.",
  "onboarding.learned.saving": "Salvando…",
  "onboarding.learned.looksRight": "Está certo — vamos lá",
  "onboarding.learned.letsGo": "Vamos lá",
  "onboarding.learned.finishAnyway": "Concluir mesmo assim",
} satisfies MessageTable;
