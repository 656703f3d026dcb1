import type { MessageTable } from "../en";

export const chatView = {
  "chatView.newMessages": "Nuevo",
  "chatView.newMessagesAria": "Mensajes nuevos",
  "chatView.stopped": "Detenido",
  "chatView.error.details": "Detalles",
  "chatView.error.unreachable": "No se pudo contactar con Orvane. Comprueba tu conexión e inténtalo de nuevo.",
  "chatView.error.rateLimited": "Hay demasiadas solicitudes. Espera un momento e inténtalo de nuevo.",
  "chatView.error.busy": "El servicio está ocupado. Inténtalo de nuevo en un momento.",
  "chatView.error.connection": "Se cortó la conexión. Inténtalo de nuevo.",
  "chatView.error.timeout": "Tardó demasiado. Inténtalo de nuevo.",
  "chatView.error.access": "Se denegó el acceso. Comprueba el inicio de sesión e inténtalo de nuevo.",
  "chatView.error.notFound": "No se encontró. Puede que se haya eliminado.",
  "chatView.error.tooLarge": "Es demasiado grande para enviarlo.",
  "chatView.error.server": "Algo falló al otro lado. Inténtalo de nuevo.",
  "chatView.error.generic": "Algo salió mal. Inténtalo de nuevo.",
} satisfies MessageTable;
