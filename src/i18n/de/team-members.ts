import type { MessageTable } from "../en";

export const teamMembers = {
  "teamMembers.role.owner": "Eigentümer",
  "teamMembers.role.admin": "Admin",
  "teamMembers.role.member": "Mitglied",
  "teamMembers.loading": "Dein Team wird geladen…",
  "teamMembers.yourTeam": "Dein Team",
  "teamMembers.intro":
    "Alle hier teilen sich die Bots dieses Orvane-Kontos, auch deren Gedächtnis und die damit verbundenen Apps, und die Abrechnung.",
  "teamMembers.canManage": "Du kannst Personen einladen und Rollen ändern.",
  "teamMembers.cannotManage": "Deine Rolle: {role}. Ein Eigentümer oder Admin verwaltet das Team.",
  "teamMembers.emailAria": "E-Mail-Adresse für die Einladung",
  "teamMembers.roleAria": "Rolle",
  "teamMembers.invite": "Einladen",
  "teamMembers.members": "Mitglieder · {count}",
  "teamMembers.unknown": "Unbekannt",
  "teamMembers.joined": "Beigetreten am {date}",
  "teamMembers.memberFallback": "Mitglied",
  "teamMembers.roleFor": "Rolle von {email}",
  "teamMembers.removeAria": "{email} entfernen",
  "teamMembers.removeHint": "Aus dem Team entfernen",
  "teamMembers.thisPerson": "diese Person",
  "teamMembers.removeConfirm":
    "Möchtest du {email} aus dem Team entfernen? Der Zugang zu den Bots des Teams endet. Die Routinen und Webhooks dieser Person werden pausiert. Die App-Konten, die diese Person verbunden hat, können die Bots nicht mehr nutzen.",
  "teamMembers.renewTitle": "Webhook-Adressen erneuern?",
  "teamMembers.renewBody":
    "Diese Person kennt vielleicht die Adressen der Webhooks des Teams. Neue ersetzen sie sofort. Trage sie danach in jeder Integration ein.",
  "teamMembers.renewConfirm": "Adressen erneuern",
  "teamMembers.invited": "Eingeladen · noch nicht beigetreten",
  "teamMembers.expires": "{role} · läuft am {date} ab",
  "teamMembers.resendHint": "Einladung erneut senden",
  "teamMembers.resendAria": "Erneut an {email} senden",
  "teamMembers.cancelHint": "Einladung zurückziehen",
  "teamMembers.cancelAria": "Einladung an {email} zurückziehen",
} satisfies MessageTable;
