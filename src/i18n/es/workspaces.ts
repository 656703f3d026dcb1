import type { MessageTable } from "../en";

export const workspaces = {
  "workspaces.title": "Espacios de trabajo de clientes",
  "workspaces.subtitle":
    "Cada espacio de trabajo de este servidor tiene su propia cuenta, su servicio, sus datos y su lista de acceso en su propia dirección. Crea uno, decide quién puede iniciar sesión, ponlo en pausa o quítalo, y actualízalos todos a la vez.",
  "workspaces.empty": "Todavía no hay espacios de trabajo en {domain}.",
  "workspaces.colWorkspace": "Espacio de trabajo",
  "workspaces.colState": "Estado",
  "workspaces.colMonth": "Este mes",
  "workspaces.running": "En marcha",
  "workspaces.suspended": "Suspendido",
  "workspaces.provisioning": "En preparación",
  "workspaces.error": "Necesita recuperación",
  "workspaces.retained": "Datos conservados",
  "workspaces.recoveryHint":
    "Contacta con quien administra el servidor para revisar o recuperar este espacio de trabajo.",
  "workspaces.turns": "Turnos este mes: {turns}",
  "workspaces.users": "Usuarios",
  "workspaces.suspend": "Suspender",
  "workspaces.resume": "Reanudar",
  "workspaces.delete": "Eliminar",
  "workspaces.refresh": "Actualizar",
  "workspaces.new": "Nuevo espacio de trabajo",
  "workspaces.upgradeAll": "Pasar todos a la nueva versión",
  "workspaces.upgraded": "Todos los espacios de trabajo en marcha se reiniciaron con la nueva versión.",
  "workspaces.working": "Un momento…",
  "workspaces.name": "Nombre",
  "workspaces.adminEmail": "Correo del administrador",
  "workspaces.members": "Miembros (opcional)",
  "workspaces.cap": "Límite de gasto mensual (USD, opcional)",
  "workspaces.anthropicKey": "Clave de API de Anthropic para este espacio de trabajo (opcional)",
  "workspaces.createHint":
    "El nombre se convierte en la dirección. El administrador inicia sesión con un código que recibe por correo; los miembros tienen chat y aprobaciones. Una clave aquí hace funcionar con ella los bots de Claude del espacio de trabajo y no se vuelve a mostrar nunca.",
  "workspaces.create": "Crear espacio de trabajo",
  "workspaces.creating": "Creando… esto tarda alrededor de un minuto.",
  "workspaces.usersTitle": "Quién puede iniciar sesión en {slug}",
  "workspaces.email": "Correo o @dominio",
  "workspaces.chatOnly": "solo chat y aprobaciones",
  "workspaces.addUser": "Añadir",
  "workspaces.removeUser": "Quitar",
  "workspaces.deleteTitle": "¿Eliminar {slug}?",
  "workspaces.deleteHint":
    "Esto detiene el espacio de trabajo, quita su dirección y su cuenta, y elimina sus datos. Esta acción no se puede deshacer.",
  "workspaces.deleteKeepHint":
    "Esto detiene el espacio de trabajo y quita su dirección y su cuenta. Su carpeta de datos se conserva en el servidor.",
  "workspaces.keepData": "Conservar la carpeta de datos",
} satisfies MessageTable;
