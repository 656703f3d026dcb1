import type { MessageTable } from "../en";

export const teamMembers = {
  "teamMembers.role.owner": "Propriétaire",
  "teamMembers.role.admin": "Admin",
  "teamMembers.role.member": "Membre",
  "teamMembers.loading": "Chargement de votre équipe…",
  "teamMembers.yourTeam": "Votre équipe",
  "teamMembers.intro":
    "Tout le monde ici partage les bots de ce compte Orvane, y compris leur mémoire et les applications qui y sont connectées, et la facturation.",
  "teamMembers.canManage": "Vous pouvez inviter des personnes et changer les rôles.",
  "teamMembers.cannotManage": "Vous êtes {role} ; un propriétaire ou un admin gère l’équipe.",
  "teamMembers.emailAria": "Adresse e-mail à inviter",
  "teamMembers.roleAria": "Rôle",
  "teamMembers.invite": "Inviter",
  "teamMembers.members": "Membres · {count}",
  "teamMembers.unknown": "Inconnu",
  "teamMembers.joined": "A rejoint l’équipe le {date}",
  "teamMembers.memberFallback": "membre",
  "teamMembers.roleFor": "Rôle de {email}",
  "teamMembers.removeAria": "Retirer {email}",
  "teamMembers.removeHint": "Retirer de l’équipe",
  "teamMembers.thisPerson": "cette personne",
  "teamMembers.removeConfirm":
    "Retirer {email} de l’équipe ? Cette personne n’aura plus accès aux bots de l’équipe. Ses routines et ses webhooks sont mis en pause. Les bots ne pourront plus utiliser les comptes d’applications qu’elle a connectés.",
  "teamMembers.renewTitle": "Renouveler les adresses des webhooks ?",
  "teamMembers.renewBody":
    "Cette personne connaît peut-être les adresses des webhooks de l’équipe. Les nouvelles les remplacent aussitôt : indiquez-les dans chaque intégration.",
  "teamMembers.renewConfirm": "Renouveler les adresses",
  "teamMembers.invited": "Invitation envoyée · en attente",
  "teamMembers.expires": "{role} · expire le {date}",
  "teamMembers.resendHint": "Renvoyer l’invitation",
  "teamMembers.resendAria": "Renvoyer à {email}",
  "teamMembers.cancelHint": "Annuler l’invitation",
  "teamMembers.cancelAria": "Annuler l’invitation de {email}",
} satisfies MessageTable;
