import type { MessageTable } from "../en";

export const backup = {
  "backup.scope":
    "Une sauvegarde de cet espace de travail protégée par mot de passe : bots, conversations, instructions, fichiers locaux et réglages non secrets. Les brouillons et les préférences de ce navigateur sont inclus.",
  "backup.excluded":
    "Les identifiants de comptes et les connexions enregistrés ne sont pas inclus : reconnectez vos comptes sur l’autre ordinateur. Les identifiants qui s’y trouvent déjà ne changent pas. Les connexions des outils en ligne de commande externes et les disques des ordinateurs virtuels distants ne sont pas inclus non plus.",
  "backup.privacy":
    "Les discussions, les brouillons et les fichiers des utilisateurs ne sont pas expurgés automatiquement et peuvent contenir des secrets collés. Gardez cette sauvegarde pour vous et conservez son mot de passe en lieu sûr ; il ne peut pas être récupéré.",
  "backup.export": "Exporter une sauvegarde complète",
  "backup.passwordHint":
    "Utilisez un mot de passe d’au moins 12 caractères. Il vous sera demandé pour importer cette sauvegarde.",
  "backup.exportPassword": "Mot de passe de la sauvegarde",
  "backup.confirmPassword": "Confirmer le mot de passe de la sauvegarde",
  "backup.exporting": "Création de la sauvegarde chiffrée…",
  "backup.downloadAgain": "Télécharger {filename}",
  "backup.import": "Importer une sauvegarde",
  "backup.importHint":
    "Choisissez un fichier .vymbackup chiffré et validez-le avant toute modification. Les sauvegardes acceptent jusqu’à 10 Go de données d’espace de travail. Les anciennes sauvegardes d’équipe et les modèles à partager s’importent toujours depuis Recettes.",
  "backup.file": "Fichier de sauvegarde",
  "backup.importPassword": "Mot de passe de cette sauvegarde",
  "backup.validate": "Valider la sauvegarde",
  "backup.validating": "Validation de la sauvegarde…",
  "backup.preview": "Sauvegarde validée",
  "backup.date": "Créée le",
  "backup.version": "Version de l’application",
  "backup.bots": "Bots",
  "backup.groups": "Groupes",
  "backup.threads": "Fils",
  "backup.messages": "Messages",
  "backup.files": "Fichiers",
  "backup.bytes": "Octets non compressés",
  "backup.exclusions": "Non inclus",
  "backup.replaceWarning":
    "L’espace de travail actuel est remplacé ; rien n’est fusionné. Une sauvegarde de sécurité récupérable de l’espace de travail actuel est conservée avant le remplacement. Un redémarrage est nécessaire.",
  "backup.trustWarning":
    "Ne restaurez que des sauvegardes de confiance : les instructions, les compétences et les autorisations des bots sont restaurées elles aussi. Reconnectez les comptes selon vos besoins. Les routines, les webhooks et les appels du calendrier arrivent en pause ; le travail en attente ne reprend pas.",
  "backup.confirmReplace": "Tapez REPLACE pour confirmer",
  "backup.replace": "Remplacer l’espace de travail",
  "backup.restoring": "Préparation du remplacement…",
  "backup.restart":
    "La sauvegarde est prête à être restaurée. Quittez complètement Orvane Zoravar et rouvrez-le pour terminer. Pour un serveur auto-hébergé, redémarrez le processus du serveur, puis rechargez ce navigateur. Fermer simplement cette fenêtre ne suffit pas.",
  "backup.recovering": "Restauration des brouillons et des préférences enregistrés de ce navigateur…",
  "backup.skipDrafts": "Continuer sans restaurer les brouillons",
  "backup.skipDraftsHint":
    "Garde les brouillons et les préférences actuels de ce navigateur. La restauration de l’espace de travail n’est pas annulée.",
  "backup.serverBusy": "Une opération de sauvegarde de l’espace de travail est déjà en cours.",
  "backup.checkStatus": "Vérification de la disponibilité des sauvegardes…",
} satisfies MessageTable;
