import type { MessageTable } from "../en";

export const companyBackup = {
  "companyBackup.title": "Sauvegardes cloud Entreprise",
  "companyBackup.account": "{organization} · {email}",
  "companyBackup.managedScope":
    "Vos instantanés ne sont accessibles qu’au compte Entreprise auquel vous êtes connecté, sur tous vos ordinateurs connectés. Les autres membres ne peuvent pas les restaurer. Les sauvegardes automatiques sont désactivées tant que vous ne les activez pas.",
  "companyBackup.managedEncryption":
    "Aucun mot de passe de sauvegarde n’est nécessaire. Les archives restent chiffrées, et le service de sauvegarde protège les clés de chiffrement. Il s’agit d’un chiffrement géré par le service, pas d’un chiffrement de bout en bout.",
  "companyBackup.managedUploadWarning":
    "Envoyer une copie chiffrée de CET espace de travail, celui que vous utilisez, vers votre compte {organization} ({email}) ? Elle peut contenir des conversations et des fichiers personnels. Ne continuez que si vous voulez que cet espace de travail y soit stocké.",
  "companyBackup.managedPrivacy":
    "Les discussions, les brouillons et les fichiers des utilisateurs ne sont pas expurgés automatiquement et peuvent contenir des secrets collés. Ne sauvegardez que des données que vous acceptez de confier à ce service.",
  "companyBackup.daily": "Sauvegardes quotidiennes",
  "companyBackup.enableSchedule": "Activer les sauvegardes quotidiennes",
  "companyBackup.scheduleHelp":
    "Une fois par jour, quand la fenêtre de cette application est ouverte. Un espace de travail occupé attend ; les jours manqués ne sont pas rattrapés.",
  "companyBackup.scheduleWarning":
    "Envoyer automatiquement une copie chiffrée de CET espace de travail, celui que vous utilisez, vers votre compte {organization} ({email}), la première fois dans 24 heures. Les modifications futures sont comprises, et la copie peut contenir des conversations et des fichiers personnels. Aucun espace de travail professionnel distinct n’est créé.",
  "companyBackup.schedulePassword": "Mot de passe des sauvegardes quotidiennes",
  "companyBackup.included": "Qu’est-ce qui est inclus ou exclu ?",
  "companyBackup.scheduleConsent":
    "Je veux que cet espace de travail, y compris les données personnelles qu’il pourra contenir, soit sauvegardé chaque jour sur ce compte Entreprise.",
  "companyBackup.scheduleFailed":
    "Impossible d’enregistrer le réglage de sauvegarde quotidienne. Déverrouillez le trousseau de votre système et vérifiez votre connexion à l’entreprise, puis réessayez.",
  "companyBackup.nextBackup": "Prochaine tentative : {date}",
  "companyBackup.lastScheduledBackup": "Dernière sauvegarde planifiée : {date}",
  "companyBackup.create": "Sauvegarder cet espace de travail",
  "companyBackup.restore": "Restaurer cette sauvegarde",
  "companyBackup.delete": "Supprimer la sauvegarde cloud",
  "companyBackup.refresh": "Actualiser les sauvegardes cloud",
  "companyBackup.cancel": "Annuler",
  "companyBackup.cancelTransfer": "Annuler le transfert",
  "companyBackup.loading": "Chargement de vos sauvegardes cloud…",
  "companyBackup.working": "Traitement de votre sauvegarde cloud…",
  "companyBackup.loadFailed":
    "Impossible de charger les sauvegardes cloud. Vérifiez votre connexion à l’entreprise, puis actualisez.",
  "companyBackup.actionFailed":
    "Cette opération de sauvegarde n’a pas pu aboutir. Vérifiez le mot de passe, l’espace disque disponible et la connexion à l’entreprise avant de réessayer.",
  "companyBackup.restoreFailed":
    "Le remplacement n’a pas pu être confirmé. Vérifiez l’état de la sauvegarde locale avant de réessayer ; si un remplacement est déjà préparé, quittez complètement l’application et rouvrez-la.",
  "companyBackup.quota":
    "{used} sur {total} utilisés ou réservés · Instantanés conservés après une sauvegarde réussie : {count} au maximum.",
  "companyBackup.pending":
    "Envois ou nettoyages inachevés : {count}. Seuls les instantanés terminés et validés peuvent être restaurés.",
  "companyBackup.empty": "Pas encore de sauvegarde cloud terminée.",
  "companyBackup.unknownDate": "Date indisponible",
  "companyBackup.uploadWarning":
    "Envoyer une copie chiffrée de cet espace de travail vers votre compte {organization} ({email}) ? Elle peut contenir des conversations et des fichiers personnels.",
  "companyBackup.previewHelp":
    "Téléchargez, vérifiez et parcourez d’abord l’aperçu de cette sauvegarde chiffrée. Votre espace de travail actuel n’est pas remplacé tant que vous n’avez pas vérifié l’aperçu et tapé REPLACE.",
  "companyBackup.deleteWarning":
    "Supprimer définitivement l’archive cloud affichée ci-dessus, et elle seule. Votre espace de travail actuel et les autres instantanés restent inchangés. Cette copie cloud ne pourra pas être récupérée.",
  "companyBackup.confirmDelete": "Tapez DELETE pour confirmer",
  "companyBackup.progress": "Progression du transfert de la sauvegarde",
  "companyBackup.transferred": "{done} sur {total}",
  "companyBackup.scheduleStatus.off": "Désactivées — aucun envoi planifié.",
  "companyBackup.scheduleStatus.waiting": "Activées — en attente de la prochaine sauvegarde.",
  "companyBackup.scheduleStatus.running": "Création de la sauvegarde chiffrée du jour…",
  "companyBackup.scheduleStatus.paused":
    "En attente : l’espace de travail local et la connexion à l’entreprise doivent être prêts.",
  "companyBackup.scheduleStatus.error":
    "La dernière tentative n’a pas abouti. Vos sauvegardes existantes sont inchangées.",
  "companyBackup.phase.exporting": "Création de la sauvegarde chiffrée…",
  "companyBackup.phase.reading": "Vérification de la sauvegarde chiffrée…",
  "companyBackup.phase.uploading": "Envoi de la sauvegarde chiffrée…",
  "companyBackup.phase.completing": "Finalisation de la sauvegarde cloud…",
  "companyBackup.phase.downloading": "Téléchargement de la sauvegarde chiffrée…",
  "companyBackup.phase.validating": "Vérification de la sauvegarde téléchargée…",
  "companyBackup.phase.preparing": "Préparation de l’aperçu de la sauvegarde…",
  "companyBackup.phase.ready": "Transfert de la sauvegarde terminé.",
} satisfies MessageTable;
