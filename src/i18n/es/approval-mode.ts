import type { MessageTable } from "../en";

export const approvalMode = {
  "approvalMode.ask.label": "Pedir aprobación",
  "approvalMode.ask.chip": "Preguntar",
  "approvalMode.ask.desc": "Pide aprobación para los comandos y los cambios en archivos",
  "approvalMode.edits.label": "Aceptar ediciones automáticamente",
  "approvalMode.edits.chip": "Ediciones",
  "approvalMode.edits.desc":
    "Aprueba automáticamente los cambios en archivos; otras acciones pueden seguir necesitando aprobación",
  "approvalMode.auto.label": "Aprobar por mí",
  "approvalMode.auto.chip": "Auto",
  "approvalMode.auto.desc":
    "Usa la revisión automática del proveedor para aprobar las acciones habituales y preguntar por las demás",
  "approvalMode.full.label": "Acceso total",
  "approvalMode.full.chip": "Acceso total",
  "approvalMode.full.desc": "Acceso total al equipo (riesgo elevado)",
  "approvalMode.custom.label": "Personalizado (config.toml)",
  "approvalMode.custom.chip": "Personalizado",
  "approvalMode.custom.desc": "Usa los permisos definidos en config.toml",
  "approvalMode.antigravity.label": "Auto (acceso total)",
  "approvalMode.antigravity.desc":
    "Aprueba automáticamente las solicitudes de herramientas de este bot, incluidos comandos, ediciones y acciones en el equipo. Sin revisión automática.",
  "approvalMode.noNativeReview": "Este proveedor no tiene revisión automática; se comporta como Preguntar",
  "approvalMode.triggerAria": "{mode} para {provider}",
  "approvalMode.busy": "Detén el turno de este bot antes de cambiar su nivel de aprobación",
  "approvalMode.threadTrustedNotice": "Acceso total solo se aplica a este hilo.",
  "approvalMode.menuAria": "Nivel de aprobación para {provider}",
  "approvalMode.question": "¿Cómo se deben aprobar las acciones de {provider}?",
  "approvalMode.learnMore": "Más información",
  "approvalMode.customLocalOnly":
    "Los permisos personalizados solo se pueden cambiar en la app de escritorio instalada",
  "approvalMode.customLocalOnlyDot":
    "Los permisos personalizados solo se pueden cambiar en la app de escritorio instalada.",
  "approvalMode.antigravityLocalOnly":
    "Auto (acceso total) está disponible en la app de escritorio instalada en este equipo.",
  "approvalMode.trustedLocalOnly": "Acceso total y Personalizado están disponibles en la app de escritorio instalada.",
  "approvalMode.thisPc":
    "En Este PC, el bot actúa sin preguntar, salvo que «Ask before each action» esté activado en el menú de la carpeta.",
} satisfies MessageTable;
