import type { MessageTable } from "../en";

export const organization = {
  "organization.additive":
    "Les modèles Entreprise s’ajoutent à vos modèles personnels et locaux existants. Ces modèles et ces comptes restent disponibles.",
  "organization.privacy":
    "La connexion n’envoie pas l’historique de vos discussions. Les requêtes adressées aux modèles Entreprise passent par la passerelle de votre organisation.",
  "organization.zoravarOnly": "Connectez une organisation dans l’application de bureau sur cet ordinateur.",
  "organization.loading": "Chargement de la connexion à l’organisation…",
  "organization.loadFailed": "Impossible de charger la connexion à l’organisation. Essayez Actualiser.",
  "organization.actionFailed": "Impossible d’effectuer cette action. Actualisez la connexion et réessayez.",
  "organization.signInHelp":
    "Utilisez votre adresse e-mail professionnelle pour vous connecter en toute sécurité dans votre navigateur.",
  "organization.address": "URL personnalisée du portail Admin",
  "organization.signIn": "Se connecter avec votre organisation",
  "organization.working": "Ouverture du navigateur…",
  "organization.advanced": "Avancé",
  "organization.advancedHelp": "N’utilisez une adresse personnalisée que si votre organisation vous en a donné une.",
  "organization.browserConsent":
    "Terminez la connexion dans votre navigateur. Orvane Zoravar se connectera automatiquement une fois l’opération terminée.",
  "organization.customSignIn": "Se connecter au portail Admin personnalisé",
  "organization.securityDetails": "Détails de sécurité",
  "organization.securityDetailsHelp": "Vous pouvez comparer ce code à celui qui s’affiche dans votre navigateur.",
  "organization.code": "Code de vérification",
  "organization.cancel": "Annuler la connexion",
  "organization.reauth":
    "L’accès Entreprise nécessite une nouvelle connexion. Déconnectez-vous ci-dessous, puis reconnectez-vous. Les modèles personnels et locaux restent disponibles.",
  "organization.modelHelp":
    "Choisissez une entrée Entreprise dans le sélecteur de modèle pour utiliser l’accès de l’organisation. L’accès aux modèles Entreprise est géré par votre organisation.",
  "organization.managedEngine":
    "Cette connexion Entreprise est gérée par votre organisation. Pour l’actualiser ou la déconnecter, ouvrez Paramètres → Organisation. Vos comptes personnels chez les fournisseurs sont distincts.",
  "organization.engineUnavailable":
    "L’accès Entreprise est indisponible. Vérifiez la connexion à votre organisation et l’installation du moteur personnel correspondant ; ne vous connectez pas à un compte personnel ici.",
  "organization.modelCount": "Modèles approuvés : {count}",
  "organization.notConfigured": "Non configuré",
  "organization.noModels":
    "Aucun modèle Entreprise n’est encore disponible. Demandez à l’administrateur de votre organisation de configurer l’accès.",
  "organization.disconnectTitle": "Déconnecter l’organisation ?",
  "organization.disconnectWarning":
    "L’accès Entreprise est retiré de cet ordinateur et les tours Entreprise en cours sont arrêtés. Vos discussions, vos comptes personnels et vos modèles locaux restent. Les tours Entreprise ne passeront pas sur votre facturation personnelle.",
  "organization.keepConnection": "Garder la connexion",
  "organization.disconnectConfirm": "Se déconnecter de l’organisation",
  "organization.disconnect": "Déconnecter…",
  "organization.refresh": "Actualiser",
  "organization.unavailable":
    "L’accès de l’organisation est actuellement indisponible. Vos modèles personnels et locaux sont inchangés.",
  "organization.expires": "Expire le {date}",
} satisfies MessageTable;
