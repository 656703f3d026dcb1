import type { MessageTable } from "../en";

export const toolDetail = {
  "toolDetail.label": "{name} · {status} · Detalles de la herramienta",
  "toolDetail.input": "Entrada",
  "toolDetail.details": "Detalles",
  "toolDetail.output": "Resultado",
  "toolDetail.running": "En curso",
  "toolDetail.failed": "Con errores",
  "toolDetail.completed": "Completada",
  "toolDetail.calls": "Llamadas a herramientas",
  "toolDetail.waiting": "Esperando a que termine la herramienta…",
  "toolDetail.noOutput": "No se registró ninguna salida para esta llamada.",
  "toolDetail.background": "Iniciada en segundo plano",
  "toolDetail.backgroundHint": "Sigue trabajando después de este paso e informa al bot cuando termina.",
  "toolDetail.previewHint":
    "Vista previa acortada, con los datos sensibles ocultados automáticamente. Revísala antes de compartirla.",
  "toolDetail.preview.open": "Abrir en el navegador",
  "toolDetail.preview.source": "Mostrar la página desde",
  "toolDetail.preview.file": "Archivo",
  "toolDetail.preview.server": "Servidor",
  "toolDetail.preview.fileHint": "El propio archivo: se ve incluso con el servidor detenido",
  "toolDetail.preview.serverHint": "El servidor en marcha: para páginas que lo necesitan",
  "toolDetail.preview.reload": "Recargar la vista previa",
  "toolDetail.preview.loading": "Conectando con la vista previa…",
} satisfies MessageTable;
