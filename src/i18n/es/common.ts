import type { MessageTable } from "../en";

export const common = {
  "common.checkAgain": "Comprobar de nuevo",
  "common.checking": "Comprobando…",
  "common.save": "Guardar",
  "common.cancel": "Cancelar",
  "common.close": "Cerrar",
  "common.add": "Añadir",
  "common.delete": "Eliminar",
  "common.undo": "Deshacer",
  "common.tryAgain": "Intentar de nuevo",
  "common.copyFailed": "No se pudo copiar. Permite el acceso al portapapeles e inténtalo de nuevo.",
  "common.dismiss": "Descartar",
  "common.refresh": "Actualizar",
  "common.refreshFailed": "No se ha podido actualizar: {reason}",
} satisfies MessageTable;
