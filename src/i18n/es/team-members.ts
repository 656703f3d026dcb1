import type { MessageTable } from "../en";

export const teamMembers = {
  "teamMembers.role.owner": "Propietario",
  "teamMembers.role.admin": "Administrador",
  "teamMembers.role.member": "Miembro",
  "teamMembers.loading": "Cargando tu equipo…",
  "teamMembers.yourTeam": "Tu equipo",
  "teamMembers.intro":
    "Todas las personas de aquí comparten los bots de esta cuenta de Orvane, incluidas su memoria y las apps conectadas a ellos, y la facturación.",
  "teamMembers.canManage": "Puedes invitar a personas y cambiar roles.",
  "teamMembers.cannotManage": "Tu rol es {role}; un propietario o administrador gestiona el equipo.",
  "teamMembers.emailAria": "Correo de la persona que quieres invitar",
  "teamMembers.roleAria": "Rol",
  "teamMembers.invite": "Invitar",
  "teamMembers.members": "Miembros · {count}",
  "teamMembers.unknown": "Desconocido",
  "teamMembers.joined": "Se unió el {date}",
  "teamMembers.memberFallback": "miembro",
  "teamMembers.roleFor": "Rol de {email}",
  "teamMembers.removeAria": "Quitar a {email}",
  "teamMembers.removeHint": "Quitar del equipo",
  "teamMembers.thisPerson": "esta persona",
  "teamMembers.removeConfirm":
    "¿Quitar a {email} del equipo? Perderá el acceso a sus bots. Sus rutinas y webhooks se ponen en pausa. Los bots ya no podrán usar las cuentas de apps que conectó.",
  "teamMembers.renewTitle": "¿Renovar las direcciones de los webhooks?",
  "teamMembers.renewBody":
    "Es posible que esta persona conozca las direcciones de los webhooks del equipo. Las nuevas las sustituyen al instante, así que indícalas en cada integración.",
  "teamMembers.renewConfirm": "Renovar direcciones",
  "teamMembers.invited": "Invitado · todavía no se ha unido",
  "teamMembers.expires": "{role} · caduca el {date}",
  "teamMembers.resendHint": "Enviar la invitación otra vez",
  "teamMembers.resendAria": "Volver a enviar a {email}",
  "teamMembers.cancelHint": "Cancelar la invitación",
  "teamMembers.cancelAria": "Cancelar la invitación de {email}",
} satisfies MessageTable;
