import type { MessageTable } from "../en";

export const backup = {
  "backup.scope":
    "Una copia de seguridad de este espacio de trabajo protegida con contraseña: bots, conversaciones, instrucciones, archivos locales y ajustes que no son secretos. Se incluyen los borradores y las preferencias de este navegador.",
  "backup.excluded":
    "No se incluyen las credenciales de cuentas ni las conexiones guardadas: vuelve a conectar tus cuentas en el otro equipo. Las credenciales que ya haya allí no cambian. Tampoco se incluyen los inicios de sesión de herramientas externas de línea de comandos ni los discos de equipos virtuales remotos.",
  "backup.privacy":
    "Los chats, borradores y archivos del usuario se incluyen sin ocultar los datos sensibles y pueden contener secretos pegados. Mantén esta copia en privado y guarda bien su contraseña; no se puede recuperar.",
  "backup.export": "Exportar una copia de seguridad completa",
  "backup.passwordHint":
    "Usa una contraseña de al menos 12 caracteres. La necesitarás para importar esta copia de seguridad.",
  "backup.exportPassword": "Contraseña de la copia de seguridad",
  "backup.confirmPassword": "Confirma la contraseña de la copia de seguridad",
  "backup.exporting": "Creando la copia de seguridad cifrada…",
  "backup.downloadAgain": "Descargar {filename}",
  "backup.import": "Importar una copia de seguridad",
  "backup.importHint":
    "Elige un archivo .vymbackup cifrado y valídalo antes de cambiar nada. Las copias de seguridad admiten hasta 10 GB de datos del espacio de trabajo. Las copias de equipos antiguas y las plantillas para compartir se pueden seguir importando desde Recetas.",
  "backup.file": "Archivo de la copia de seguridad",
  "backup.importPassword": "Contraseña de esta copia de seguridad",
  "backup.validate": "Validar la copia de seguridad",
  "backup.validating": "Validando la copia de seguridad…",
  "backup.preview": "Copia de seguridad validada",
  "backup.date": "Creada",
  "backup.version": "Versión de la app",
  "backup.bots": "Bots",
  "backup.groups": "Grupos",
  "backup.threads": "Hilos",
  "backup.messages": "Mensajes",
  "backup.files": "Archivos",
  "backup.bytes": "Bytes sin comprimir",
  "backup.exclusions": "No incluido",
  "backup.replaceWarning":
    "Esto sustituye el espacio de trabajo actual; no lo combina. Antes de sustituirlo se guarda una copia de seguridad recuperable del espacio de trabajo actual. Hay que reiniciar.",
  "backup.trustWarning":
    "Restaura solo copias de seguridad en las que confíes: también se restauran las instrucciones, habilidades y permisos de los bots. Vuelve a conectar las cuentas que necesites. Las rutinas, los webhooks y las llamadas del calendario llegan en pausa; el trabajo pendiente no se reanuda.",
  "backup.confirmReplace": "Escribe REPLACE para confirmar",
  "backup.replace": "Sustituir el espacio de trabajo",
  "backup.restoring": "Preparando la sustitución…",
  "backup.restart":
    "La copia de seguridad está lista para restaurarse. Cierra Orvane Zoravar por completo y vuelve a abrirlo para terminar. En un servidor propio, reinicia el proceso del servidor y recarga este navegador. No basta con cerrar esta ventana.",
  "backup.recovering": "Restaurando los borradores y preferencias guardados de este navegador…",
  "backup.skipDrafts": "Continuar sin restaurar los borradores",
  "backup.skipDraftsHint":
    "Conserva los borradores y preferencias actuales de este navegador. Esto no deshace la restauración del espacio de trabajo.",
  "backup.serverBusy": "Ya hay en marcha una operación de copia de seguridad del espacio de trabajo.",
  "backup.checkStatus": "Comprobando si las copias de seguridad están disponibles…",
} satisfies MessageTable;
