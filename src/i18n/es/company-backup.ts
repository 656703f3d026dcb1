import type { MessageTable } from "../en";

export const companyBackup = {
  "companyBackup.title": "Copias de seguridad de la empresa en la nube",
  "companyBackup.account": "{organization} · {email}",
  "companyBackup.managedScope":
    "Tus copias solo están disponibles para tu cuenta de empresa con la sesión iniciada, en todos tus equipos conectados. Otros miembros no pueden restaurarlas. Las copias de seguridad automáticas están desactivadas hasta que las actives.",
  "companyBackup.managedEncryption":
    "No hace falta contraseña. Los archivos se mantienen cifrados y el servicio de copias protege las claves de cifrado. Es un cifrado gestionado por el servicio, no de extremo a extremo.",
  "companyBackup.managedUploadWarning":
    "¿Subir una copia cifrada de ESTE espacio de trabajo actual a tu cuenta de {organization} ({email})? Puede contener conversaciones y archivos personales. Continúa solo si quieres que este espacio de trabajo se guarde allí.",
  "companyBackup.managedPrivacy":
    "Los chats, borradores y archivos del usuario se incluyen sin ocultar los datos sensibles y pueden contener secretos pegados. Guarda solo los datos que quieras dejar en este servicio.",
  "companyBackup.daily": "Copias de seguridad diarias",
  "companyBackup.enableSchedule": "Activar las copias de seguridad diarias",
  "companyBackup.scheduleHelp":
    "Una vez al día mientras la ventana de esta app está abierta. Si el espacio de trabajo está ocupado, espera; los días perdidos no se recuperan.",
  "companyBackup.scheduleWarning":
    "Sube automáticamente una copia cifrada de ESTE espacio de trabajo actual a tu cuenta de {organization} ({email}), empezando dentro de 24 horas. Incluye los cambios futuros y puede contener conversaciones y archivos personales. No crea un espacio de trabajo aparte para el trabajo.",
  "companyBackup.schedulePassword": "Contraseña de las copias de seguridad diarias",
  "companyBackup.included": "¿Qué se incluye y qué no?",
  "companyBackup.scheduleConsent":
    "Quiero que este espacio de trabajo, incluidos los datos personales que pueda contener en el futuro, se guarde cada día en esta cuenta de empresa.",
  "companyBackup.scheduleFailed":
    "No se pudo guardar el ajuste de la copia diaria. Desbloquea el llavero de tu sistema, revisa la conexión con la empresa e inténtalo de nuevo.",
  "companyBackup.nextBackup": "Próximo intento: {date}",
  "companyBackup.lastScheduledBackup": "Última copia programada: {date}",
  "companyBackup.create": "Hacer una copia de este espacio de trabajo",
  "companyBackup.restore": "Restaurar esta copia de seguridad",
  "companyBackup.delete": "Eliminar la copia de la nube",
  "companyBackup.refresh": "Actualizar las copias de la nube",
  "companyBackup.cancel": "Cancelar",
  "companyBackup.cancelTransfer": "Cancelar la transferencia",
  "companyBackup.loading": "Cargando tus copias de la nube…",
  "companyBackup.working": "Trabajando en tu copia de la nube…",
  "companyBackup.loadFailed":
    "No se pudieron cargar las copias de la nube. Revisa la conexión con la empresa y actualiza.",
  "companyBackup.actionFailed":
    "No se pudo completar esta operación. Revisa la contraseña, el espacio libre en el disco y la conexión con la empresa antes de intentarlo de nuevo.",
  "companyBackup.restoreFailed":
    "No se pudo confirmar la sustitución. Comprueba el estado de la copia local antes de intentarlo de nuevo; si ya hay una sustitución preparada, cierra la app por completo y vuelve a abrirla.",
  "companyBackup.quota":
    "{used} de {total} usados o reservados · Copias que se conservan después de una copia correcta: hasta {count}.",
  "companyBackup.pending":
    "Subidas o limpiezas sin terminar: {count}. Solo se pueden restaurar las copias completadas y validadas.",
  "companyBackup.empty": "Todavía no hay copias completadas en la nube.",
  "companyBackup.unknownDate": "Fecha no disponible",
  "companyBackup.uploadWarning":
    "¿Subir una copia cifrada de este espacio de trabajo a tu cuenta de {organization} ({email})? Puede contener conversaciones y archivos personales.",
  "companyBackup.previewHelp":
    "Descarga, comprueba y previsualiza primero esta copia cifrada. Tu espacio de trabajo actual no se sustituye hasta que revises la vista previa y escribas REPLACE.",
  "companyBackup.deleteWarning":
    "Elimina de forma permanente solo el archivo en la nube que se muestra arriba. Tu espacio de trabajo actual y las demás copias no cambian. Esta copia de la nube no se puede recuperar.",
  "companyBackup.confirmDelete": "Escribe DELETE para confirmar",
  "companyBackup.progress": "Progreso de la transferencia de la copia",
  "companyBackup.transferred": "{done} de {total}",
  "companyBackup.scheduleStatus.off": "Desactivadas: no hay subidas programadas.",
  "companyBackup.scheduleStatus.waiting": "Activadas: esperando la próxima copia.",
  "companyBackup.scheduleStatus.running": "Creando la copia cifrada de hoy…",
  "companyBackup.scheduleStatus.paused":
    "Esperando a que el espacio de trabajo local y la conexión con la empresa estén listos.",
  "companyBackup.scheduleStatus.error": "El último intento no se completó. Tus copias existentes no han cambiado.",
  "companyBackup.phase.exporting": "Creando la copia cifrada…",
  "companyBackup.phase.reading": "Comprobando la copia cifrada…",
  "companyBackup.phase.uploading": "Subiendo la copia cifrada…",
  "companyBackup.phase.completing": "Terminando la copia en la nube…",
  "companyBackup.phase.downloading": "Descargando la copia cifrada…",
  "companyBackup.phase.validating": "Comprobando la copia descargada…",
  "companyBackup.phase.preparing": "Preparando la vista previa de la copia…",
  "companyBackup.phase.ready": "Transferencia de la copia completada.",
} satisfies MessageTable;
