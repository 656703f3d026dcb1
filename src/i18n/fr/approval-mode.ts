import type { MessageTable } from "../en";

export const approvalMode = {
  "approvalMode.ask.label": "Demander l’autorisation",
  "approvalMode.ask.chip": "Demander",
  "approvalMode.ask.desc": "Demande une autorisation pour les commandes et les modifications de fichiers",
  "approvalMode.edits.label": "Accepter automatiquement les modifications",
  "approvalMode.edits.chip": "Modifications",
  "approvalMode.edits.desc":
    "Approuve automatiquement les modifications de fichiers ; d’autres actions peuvent encore exiger une autorisation",
  "approvalMode.auto.label": "Approuver à ma place",
  "approvalMode.auto.chip": "Auto",
  "approvalMode.auto.desc":
    "S’appuie sur l’examen automatique du fournisseur pour approuver les actions courantes et vous consulter pour les autres",
  "approvalMode.full.label": "Accès complet",
  "approvalMode.full.chip": "Accès complet",
  "approvalMode.full.desc": "Accès complet à l’ordinateur (risque élevé)",
  "approvalMode.custom.label": "Personnalisé (config.toml)",
  "approvalMode.custom.chip": "Personnalisé",
  "approvalMode.custom.desc": "Utilise les autorisations définies dans config.toml",
  "approvalMode.antigravity.label": "Auto (accès complet)",
  "approvalMode.antigravity.desc":
    "Approuve automatiquement les demandes d’outils de ce bot, y compris les commandes, les modifications et les actions sur l’ordinateur. Aucun examen automatique.",
  "approvalMode.noNativeReview": "Ce fournisseur n’a pas d’examen automatique ; fonctionne comme Demander",
  "approvalMode.triggerAria": "{mode} pour {provider}",
  "approvalMode.busy": "Arrêtez le tour de ce bot avant de changer son niveau d’autorisation",
  "approvalMode.threadTrustedNotice": "L’accès complet ne s’applique qu’à ce fil.",
  "approvalMode.menuAria": "Mode d’autorisation pour {provider}",
  "approvalMode.question": "Comment approuver les actions de {provider} ?",
  "approvalMode.learnMore": "En savoir plus",
  "approvalMode.customLocalOnly":
    "Les autorisations personnalisées ne se modifient que dans l’application de bureau installée",
  "approvalMode.customLocalOnlyDot":
    "Les autorisations personnalisées ne se modifient que dans l’application de bureau installée.",
  "approvalMode.antigravityLocalOnly":
    "Auto (accès complet) est disponible dans l’application de bureau installée en local.",
  "approvalMode.trustedLocalOnly":
    "Accès complet et Personnalisé sont disponibles dans l’application de bureau installée.",
  "approvalMode.thisPc":
    "Sur Ce PC, le bot agit sans demander, sauf si « Ask before each action » est activé dans le menu du dossier.",
} satisfies MessageTable;
