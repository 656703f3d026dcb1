import type { MessageTable } from "../en";

export const engineSetup = {
  "engineSetup.copyCommand": "Copier la commande",
  "engineSetup.copied": "Copié",
  "engineSetup.copy": "Copier",
  "engineSetup.opened": "Ouvert",
  "engineSetup.terminal": "Terminal",
  "engineSetup.openedHint": "Terminal ouvert. Collez la commande et appuyez sur Entrée.",
  "engineSetup.terminalOpened": "Terminal ouvert",
  "engineSetup.pasteHint": "Collez la commande et appuyez sur Entrée.",
  "engineSetup.copyOnOpenHint": "La commande est copiée à l’ouverture du terminal.",
  "engineSetup.commandCopied": "Commande copiée",
  "engineSetup.openUpdate": "Ouvrir la mise à jour dans le terminal",
  "engineSetup.installing": "Téléchargement et vérification…",
  "engineSetup.downloadNote": "Téléchargement de {mb} Mo depuis Google. Orvane Zoravar le vérifie avant de l’utiliser.",
  "engineSetup.startingGoogle": "Lancement de la connexion Google…",
  "engineSetup.openGoogleAgain": "Rouvrir la connexion Google",
  "engineSetup.signInGoogle": "Se connecter avec Google",
  "engineSetup.antigravitySlow":
    "Le démarrage d’Antigravity peut prendre jusqu’à 90 secondes. Votre navigateur s’ouvrira quand il sera prêt.",
  "engineSetup.finishedSignIn": "J’ai terminé la connexion",
  "engineSetup.otherComputer": "Vous vous connectez depuis un autre ordinateur ?",
  "engineSetup.otherComputerHint":
    "Quand Google vous aura redirigé vers une page qui ne peut pas se charger, collez ici l’URL complète de cette page.",
  "engineSetup.sending": "Envoi…",
  "engineSetup.sendRedirect": "Envoyer la redirection au serveur",
  "engineSetup.googleNoLink": "La connexion Google n’a pas fourni de lien.",
  "engineSetup.signInTitle": "Se connecter à {name}",
  "engineSetup.installTitle": "Installer {name}",
  "engineSetup.managedSignIn":
    "Chaque moteur Antigravity a son propre compte Google. La connexion sécurisée se termine dans votre navigateur.",
  "engineSetup.terminalSignIn":
    "Terminez la connexion au compte dans le terminal. Rouvrez ensuite ce menu et nous vérifierons à nouveau.",
  "engineSetup.injectDesc":
    "Installez l’agent une fois, puis utilisez-le avec des modèles locaux — aucune connexion au cloud n’est nécessaire.",
  "engineSetup.managedDesc":
    "Orvane Zoravar installe son propre environnement Antigravity vérifié. Il est distinct de l’application Antigravity et de la CLI agy ; installez-le ici, connectez-vous avec Google, et cette liste de modèles s’actualisera depuis votre compte.",
  "engineSetup.installDesc":
    "Installez l’application en ligne de commande une fois. Les modèles apparaîtront ici dès qu’elle sera prête.",
  "engineSetup.installDescSignIn":
    "Installez l’application en ligne de commande une fois. Les modèles apparaîtront ici dès qu’elle sera prête ; une connexion peut être demandée ensuite.",
  "engineSetup.notReady": "{name} n’est pas prêt",
  "engineSetup.noReason": "Ce moteur n’est pas disponible ici.",
  "engineSetup.openSignIn": "Ouvrir la connexion dans le terminal",
  "engineSetup.openInstall": "Ouvrir l’installation dans le terminal",
  "engineSetup.noInstaller":
    "Il n’existe pas de commande d’installation en une ligne pour cette plateforme. Suivez le guide de configuration ci-dessous.",
  "engineSetup.serverInstall": "Installer {name} sur ce serveur",
  "engineSetup.serverUpdate": "Mettre à jour {name} sur ce serveur",
  "engineSetup.serverInstalling": "Installation sur le serveur. Cela peut prendre une minute.",
  "engineSetup.serverInstalled": "Installé. Vérification du moteur.",
  "engineSetup.serverInstallDesc":
    "Orvane Zoravar installe l’application en ligne de commande sur l’ordinateur où il s’exécute, avec son propre utilisateur et dans son propre dossier. Aucun terminal n’est nécessaire ; une connexion peut être demandée ensuite.",
  "engineSetup.serverUpdateDesc":
    "Orvane Zoravar met à jour l’application en ligne de commande sur l’ordinateur où il s’exécute. Aucun terminal n’est nécessaire.",
  "engineSetup.preferTerminal": "Vous préférez un terminal ?",
  "engineSetup.needsNode": "Installez d’abord Node.js. La commande utilise {npm}, fourni avec lui.",
  "engineSetup.viewGuide": "Voir le guide de configuration",
  "engineSetup.device.description":
    "Connectez votre compte ChatGPT à Codex sur ce serveur. La connexion se fait dans votre propre navigateur ; ni terminal ni partage de mot de passe.",
  "engineSetup.device.start": "Connecter ChatGPT",
  "engineSetup.device.starting": "Obtention de votre code de connexion…",
  "engineSetup.device.enterCode": "Saisissez ce code à usage unique sur la page de connexion d’OpenAI :",
  "engineSetup.device.copyCode": "Copier le code de connexion",
  "engineSetup.device.openChatGPT": "Ouvrir la connexion ChatGPT",
  "engineSetup.device.waiting": "En attente de la fin de votre connexion…",
  "engineSetup.device.expires": "Le code expire à {time}",
  "engineSetup.device.security":
    "Ne saisissez qu’un code que vous avez demandé ici. Il connecte Codex sur le serveur et utilise les limites de votre compte. Votre mot de passe reste chez OpenAI ; les identifiants restent sur ce serveur.",
  "engineSetup.device.enableHint":
    "La connexion par code d’appareil doit parfois être activée dans les réglages de sécurité de ChatGPT ou par l’administrateur de votre espace de travail.",
  "engineSetup.device.connected": "ChatGPT connecté. Vos modèles sont en cours d’actualisation.",
  "engineSetup.device.connectedAccount": "ChatGPT connecté sur ce serveur",
  "engineSetup.device.signOut": "Se déconnecter de ChatGPT",
  "engineSetup.device.signingOut": "Déconnexion…",
  "engineSetup.device.signOutTitle": "Se déconnecter de ChatGPT sur ce serveur ?",
  "engineSetup.device.signOutHint":
    "Cette action supprime la connexion ChatGPT que Codex conserve sur ce serveur. Les nouvelles tâches ChatGPT nécessitent un compte connecté. Arrêtez les tâches Codex en cours avant de changer de compte ; se déconnecter n’annule pas le travail déjà commencé.",
  "engineSetup.device.signOutAssigned":
    "Bots qui utilisent cette connexion Codex : {count}. Se déconnecter n’annule pas les tâches en cours.",
  "engineSetup.device.cancel": "Annuler la connexion",
  "engineSetup.device.cancelling": "Annulation…",
  "engineSetup.device.cancelled": "Connexion annulée. Vous pourrez demander un nouveau code quand vous serez prêt.",
  "engineSetup.device.expired": "Ce code a expiré. Demandez un nouveau code pour réessayer.",
  "engineSetup.device.failed":
    "La connexion n’a pas pu aboutir. Réessayez ou vérifiez l’installation de Codex sur le serveur.",
  "engineSetup.device.invalidChallenge":
    "Codex n’a pas renvoyé un lien et un code de connexion OpenAI valides. Annulez et réessayez.",
  "engineSetup.device.flowEnded":
    "Cette session de connexion n’est plus disponible. Vérifiez que ce navigateur est toujours associé comme propriétaire, puis demandez un nouveau code.",
  "engineSetup.claude.description":
    "Connectez-vous à Claude Code sur ce serveur avec votre propre abonnement Claude. Ouvrez la page de connexion d’Anthropic dans votre navigateur, connectez-vous, puis collez ici le code qu’elle affiche. Ni terminal ni partage de mot de passe.",
  "engineSetup.claude.start": "Se connecter à Claude",
  "engineSetup.claude.starting": "Préparation de la connexion…",
  "engineSetup.claude.open": "Ouvrir la page de connexion de Claude",
  "engineSetup.claude.codeLabel": "Collez le code de cette page",
  "engineSetup.claude.finish": "Terminer la connexion",
  "engineSetup.claude.finishing": "Vérification auprès de Claude Code…",
  "engineSetup.claude.security":
    "Ne collez que le code d’une connexion que vous avez lancée ici. Il est transmis une seule fois à Claude Code sur ce serveur et n’est jamais enregistré ; votre mot de passe reste chez Anthropic. Les bots de ce serveur partagent les limites d’utilisation de votre abonnement.",
  "engineSetup.claude.connected": "Claude connecté. Vos modèles sont en cours d’actualisation.",
  "engineSetup.claude.connectedAccount": "Claude connecté sur ce serveur",
  "engineSetup.claude.invalidChallenge":
    "Claude Code n’a pas renvoyé un lien de connexion Anthropic valide. Annulez et réessayez.",
} satisfies MessageTable;
