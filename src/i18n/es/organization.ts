import type { MessageTable } from "../en";

export const organization = {
  "organization.additive":
    "Los modelos de la empresa se añaden a tus modelos personales y locales. Esos modelos y cuentas siguen disponibles.",
  "organization.privacy":
    "Conectar no sube tu historial de chats. Las peticiones a modelos de la empresa pasan por la pasarela de tu organización.",
  "organization.zoravarOnly": "Conecta una organización en la app de escritorio de este equipo.",
  "organization.loading": "Cargando la conexión con la organización…",
  "organization.loadFailed": "No se pudo cargar la conexión con la organización. Prueba con Actualizar.",
  "organization.actionFailed": "No se pudo completar esta acción. Actualiza la conexión e inténtalo de nuevo.",
  "organization.signInHelp": "Usa tu correo del trabajo para iniciar sesión de forma segura en tu navegador.",
  "organization.address": "URL propia del portal de administración",
  "organization.signIn": "Iniciar sesión con tu organización",
  "organization.working": "Abriendo el navegador…",
  "organization.advanced": "Avanzado",
  "organization.advancedHelp": "Usa una dirección propia solo si te la dio tu organización.",
  "organization.browserConsent":
    "Termina de iniciar sesión en tu navegador. Orvane Zoravar se conectará solo cuando acabes.",
  "organization.customSignIn": "Iniciar sesión en el portal propio",
  "organization.securityDetails": "Detalles de seguridad",
  "organization.securityDetailsHelp": "Puedes comparar este código con el que muestra tu navegador.",
  "organization.code": "Código de verificación",
  "organization.cancel": "Cancelar el inicio de sesión",
  "organization.reauth":
    "El acceso de la empresa necesita que inicies sesión otra vez. Desconecta abajo y vuelve a iniciar sesión. Los modelos personales y locales siguen disponibles.",
  "organization.modelHelp":
    "Elige una entrada de la empresa en el selector de modelos para usar el acceso de la organización. El acceso a los modelos de la empresa lo gestiona tu organización.",
  "organization.managedEngine":
    "Tu organización gestiona esta conexión de la empresa. Para actualizarla o desconectarla, abre Ajustes → Organización. Tus cuentas personales de proveedores son independientes.",
  "organization.engineUnavailable":
    "El acceso de la empresa no está disponible. Revisa la conexión con tu organización y la instalación del motor personal correspondiente; no inicies sesión aquí con una cuenta personal.",
  "organization.modelCount": "Modelos aprobados: {count}",
  "organization.notConfigured": "Sin configurar",
  "organization.noModels":
    "Todavía no hay modelos de la empresa disponibles. Pide al administrador de tu organización que configure el acceso.",
  "organization.disconnectTitle": "¿Desconectar la organización?",
  "organization.disconnectWarning":
    "Esto quita el acceso de la empresa de este equipo y detiene los turnos de la empresa en curso. Tus chats, cuentas personales y modelos locales se quedan. Los turnos de la empresa no pasarán a cobrarse en tu cuenta personal.",
  "organization.keepConnection": "Mantener la conexión",
  "organization.disconnectConfirm": "Desconectar de la organización",
  "organization.disconnect": "Desconectar…",
  "organization.refresh": "Actualizar",
  "organization.unavailable":
    "El acceso de la organización no está disponible en este momento. Tus modelos personales y locales no cambian.",
  "organization.expires": "Caduca el {date}",
} satisfies MessageTable;
