import type { MessageTable } from "../en";

export const onboarding = {
  "onboarding.welcome": "Bienvenue dans {app}",
  "onboarding.intro":
    "Des bots qui font un vrai travail sur leur propre ordinateur. Comment vos bots doivent-ils vous appeler ?",
  "onboarding.name": "Votre nom",
  "onboarding.continue": "Continuer",
  "onboarding.maybeLater": "Plus tard",
  "onboarding.skip": "Passer pour l’instant",
  "onboarding.skipTour": "Passer la visite",
  "onboarding.back": "Retour",
  "onboarding.progress": "Étape {current} sur {total}",
  "onboarding.dialog": "Visite de bienvenue",
  "onboarding.profile.error": "Impossible d’enregistrer vos informations. Réessayez ou choisissez Plus tard.",
  "onboarding.engines.error": "Impossible de vérifier vos connexions d’IA. Réessayez.",
  "onboarding.engines.title": "Vos moteurs",
  "onboarding.engines.intro":
    "Les bots s’appuient sur les outils d’IA installés sur cet ordinateur — voici ce que nous avons trouvé.",
  "onboarding.engines.ready": "Prêt",
  "onboarding.engines.needsSetup": "À configurer",
  "onboarding.engines.readyCount": "Prêts : {count}",
  "onboarding.engines.setupCount": "{count} à configurer",
  "onboarding.engines.allReady": "Tout est prêt. Vos bots peuvent commencer tout de suite.",
  "onboarding.tour.error": "Impossible d’enregistrer votre progression. Réessayez ou passez la visite.",
  "onboarding.tour.progress": "Étape {current} sur {total}",
  "onboarding.tour.skip": "Passer la visite",
  "onboarding.tour.finish": "Terminer",
  "onboarding.tour.next": "Suivant",
  "onboarding.tour.composer":
    "C’est ici que vous parlez à vos bots. Écrivez ce que vous voulez et appuyez sur Entrée. Chaque discussion est un véritable agent sur son propre ordinateur.",
  "onboarding.tour.composerTouch":
    "C’est ici que vous parlez à vos bots. Écrivez ce que vous voulez et appuyez sur la flèche. Chaque discussion est un véritable agent sur son propre ordinateur.",
  "onboarding.tour.model":
    "Chaque bot a son propre cerveau. Cette étiquette indique le modèle ; cliquez dessus pour en changer, même en pleine conversation.",
  "onboarding.tour.computer":
    "Les bots ont des mains. Ce bouton ouvre le panneau Ordinateur, où vous regardez le bot travailler. Ouvrons-le.",
  "onboarding.tour.computer-browser":
    "L’espace de travail du bot. Passez ici de son bureau à son propre navigateur ; c’est dans Navigateur qu’il lit le web et remplit des formulaires pour vous.",
  "onboarding.tour.tools": "Le menu Outils. Applications connectées et Automatisations s’y trouvent. Ouvrons-le.",
  "onboarding.tour.apps":
    "Les applications connectées. Gmail, Slack, GitHub, Notion et des centaines d’autres. Allons voir.",
  "onboarding.tour.apps-panel":
    "La marketplace. Connectez-vous une fois à une application et votre bot peut s’en servir comme d’un outil. Fermons ce panneau et continuons.",
  "onboarding.tour.automations":
    "Les automatisations. Des bots qui se lancent selon un planning, ou à l’appel d’un webhook. Ouvrons la page.",
  "onboarding.tour.automations-page":
    "Un calendrier. Déposez un bot sur une heure et il se lance tout seul ; le résultat arrive dans sa discussion. Suivant vous ramène à la discussion.",
  "onboarding.tour.done":
    "La visite est terminée et vous voici de retour dans la discussion. Votre téléphone, le terminal et tout le reste se trouvent dans Paramètres. Revoyez cette visite quand vous voulez depuis Paramètres → Général.",
  "onboarding.perms.title": "Autorisations",
  "onboarding.perms.intro": "Facultatives, et utilisées uniquement quand vous faites appel à la fonction.",
  "onboarding.perms.mic": "Microphone et reconnaissance vocale",
  "onboarding.perms.micDetail": "Dictée vocale dans la zone de message.",
  "onboarding.perms.openSettings": "Ouvrir les paramètres",
  "onboarding.perms.enable": "Activer",
  "onboarding.reel.next": "Suivant",
  "onboarding.reel.title": "Ce que vos bots savent faire",
  "onboarding.reel.scenes": "Scènes",
  "onboarding.card.custom": "Ou écrivez votre propre réponse…",
  "onboarding.spot.gotIt": "Compris",
  "onboarding.spot.composer": "C’est ici que vous parlez à vos bots. ⌘K retrouve n’importe quel bot, salon ou message.",
  "onboarding.spot.model":
    "Ce bot utilise le moteur affiché ici. Changez son modèle quand vous voulez, même en pleine conversation.",
  "onboarding.spot.approval":
    "Les commandes du terminal et les modifications de fichiers arrivent sous forme de cartes comme celle-ci. Autorisez ou refusez. Rien de risqué ne s’exécute sans vous.",
  "onboarding.spot.connector":
    "Quand un bot a besoin d’une application que vous n’avez pas connectée, il la demande ici. Connectez-vous une fois dans votre navigateur et le bot peut l’utiliser.",
  "onboarding.phone.title": "Votre téléphone",
  "onboarding.phone.intro":
    "Orvane Mobile met vos agents, vos fils et vos autorisations sur votre téléphone ou votre tablette. Installez-la maintenant, ou plus tard depuis le menu en bas de la barre latérale.",
  "onboarding.phone.android": "Android · Google Play",
  "onboarding.phone.ios": "iPhone et iPad · bêta TestFlight",
  "onboarding.phone.continue": "Continuer",
  "onboarding.phone.skip": "Passer pour l’instant",
  "onboarding.reel.agents.title": "Chaque discussion est un véritable agent",
  "onboarding.reel.agents.body":
    "Chaque bot de la barre latérale fonctionne sur son propre ordinateur, avec son modèle, sa mémoire et sa personnalité. Parlez-leur comme à vos contacts.",
  "onboarding.reel.hands.title": "Ils ont des mains",
  "onboarding.reel.hands.body":
    "Chaque bot peut avoir un ordinateur, des applications connectées et une voix. Ouvrez le panneau Ordinateur et regardez-le travailler, ou prenez le relais.",
  "onboarding.reel.apps.title": "Applications connectées",
  "onboarding.reel.apps.body":
    "Gmail, Slack, GitHub, Notion et des centaines d’autres. Connectez-vous une fois et votre bot peut s’en servir comme d’outils. Si un bot a besoin d’une application que vous n’avez pas connectée, il la demande directement dans la discussion.",
  "onboarding.reel.channels.title": "Réunissez des bots dans un salon",
  "onboarding.reel.channels.body":
    "Un canal réunit plusieurs bots et vous. Mentionnez-en un avec @ pour choisir qui répond. Séparez le travail, le personnel et chaque projet.",
  "onboarding.reel.automations.title": "Programmez, puis n’y pensez plus",
  "onboarding.reel.automations.body":
    "Déposez un bot sur le calendrier et il se lance tout seul. Donnez une adresse de webhook à une application externe et le bot se réveille quand elle l’appelle.",
  "onboarding.reel.terminal.title": "Lancez-le aussi depuis le terminal",
  "onboarding.reel.terminal.body":
    "Les mêmes bots, fils et routines sont dans l’application web — reprenez sur n’importe quel appareil.",
  "onboarding.bot.title": "Voici votre coéquipier",
  "onboarding.you.title": "Faisons connaissance",
  "onboarding.learned.title": "Ce que j’ai appris",
  "onboarding.bot.intro":
    "Donnez-lui un nom, une couleur et une chose qu’il doit toujours garder à l’esprit. Tout cela peut changer plus tard dans ses réglages.",
  "onboarding.bot.name": "Nom du bot",
  "onboarding.bot.color": "Couleur",
  "onboarding.bot.colorAria": "Couleur : {color}",
  "onboarding.bot.soul": "Une consigne permanente",
  "onboarding.bot.soulPlaceholder": "Faites des réponses courtes et montrez votre démarche.",
  "onboarding.bot.finish": "Terminer",
  "onboarding.bot.saving": "Enregistrement…",
  "onboarding.bot.error":
    "Impossible d’enregistrer le bot. Terminez quand même et modifiez-le plus tard dans ses réglages.",
  "onboarding.bot.finishAnyway": "Terminer quand même",
  "onboarding.you.intro":
    "{name} aimerait en savoir un peu plus sur vous, pour bien faire dès la première fois. Répondez à ce que vous voulez.",
  "onboarding.you.nameLabel": "Comment {name} doit-il vous appeler ?",
  "onboarding.you.namePlaceholder": "Votre nom",
  "onboarding.you.roleLabel": "Que faites-vous dans la vie ?",
  "onboarding.you.rolePlaceholder": "par ex. Je tiens une petite boulangerie",
  "onboarding.you.focusLabel": "Par quoi doit-il commencer pour vous aider ?",
  "onboarding.you.focusAria": "La première chose à confier au bot",
  "onboarding.you.ownPlaceholder": "Autre chose…",
  "onboarding.you.ownAria": "Autre chose à confier au bot",
  "onboarding.you.addOwn": "Ajouter",
  "onboarding.you.updatesLabel": "Comment voulez-vous être tenu au courant ?",
  "onboarding.you.updatesAria": "Votre façon d’être tenu au courant",
  "onboarding.you.updatesShort": "En bref, à l’essentiel",
  "onboarding.you.updatesDetailed": "Avec tous les détails",
  "onboarding.learned.yourTeammate": "Votre coéquipier",
  "onboarding.learned.heard":
    "Voici ce que j’ai appris sur vous. Rayez ce que j’ai mal compris — je retiendrai le reste.",
  "onboarding.learned.nothing":
    "Pas de souci — j’apprendrai au fur et à mesure. Parlez-moi de vous quand vous voulez, en disant simplement « retenez que… »",
  "onboarding.learned.listAria": "Ce que j’ai appris",
  "onboarding.learned.forgetAria": "Oublier : {line}",
  "onboarding.learned.forget": "Oublier ceci",
  "onboarding.learned.saved": "Enregistré dans les instructions de {name}. Modifiable à tout moment dans son profil.",
  "onboarding.learned.failed":
    "L’enregistrement a échoué. Réessayez, ou terminez et dites-le à {name} dans la discussion.",
  "onboarding.learned.saving": "Enregistrement…",
  "onboarding.learned.looksRight": "C’est bien ça — allons-y",
  "onboarding.learned.letsGo": "Allons-y",
  "onboarding.learned.finishAnyway": "Terminer quand même",
  "onboarding.focus.email": "E-mails et boîte de réception",
  "onboarding.focus.research": "Recherches",
  "onboarding.focus.calendar": "Agenda et réunions",
  "onboarding.focus.writing": "Rédaction",
  "onboarding.focus.coding": "Programmation",
  "onboarding.focus.data": "Tableurs et données",
  "onboarding.focus.social": "Réseaux sociaux",
  "onboarding.focus.errands": "Courses et achats",
  "onboarding.learned.name": "Je vous appellerai {name}.",
  "onboarding.learned.role": "Votre activité : {role}.",
  "onboarding.learned.focus": "Pour commencer : {areas}.",
  "onboarding.learned.short": "Vous aimez les comptes rendus courts et précis.",
  "onboarding.learned.detailed": "Vous aimez les comptes rendus détaillés.",
  "onboarding.learned.starter": "Commençons par ceci : {area}. Voici ce qu’il me faut :",
} satisfies MessageTable;
