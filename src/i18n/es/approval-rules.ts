import type { MessageTable } from "../en";

export const approvalRules = {
  "approvalRules.title": "Qué necesita tu aprobación",
  "approvalRules.subtitle":
    "Elige por tipo de acción. Predeterminado sigue el nivel de aprobación; con Auto, {name} te consulta igualmente antes de enviar o eliminar nada.",
  "approvalRules.defaultHint": "Lo decide el nivel de aprobación: {choice}",
  "approvalRules.default": "Predeterminado · {choice}",
  "approvalRules.choice.ask": "Preguntar",
  "approvalRules.choice.allow": "Permitir",
  "approvalRules.choice.block": "Bloquear",
  "approvalRules.kind.send": "Enviar o publicar",
  "approvalRules.kind.delete": "Eliminar",
  "approvalRules.kind.edit": "Cambiar archivos",
  "approvalRules.kind.run": "Ejecutar comandos",
  "approvalRules.kind.web": "Consultar la web",
  "approvalRules.kind.computer": "Usar Este PC",
  "approvalRules.kind.self": "Cambiar su propia configuración",
  "approvalRules.kind.other": "Todo lo demás",
  "approvalRules.kind.send.detail": "Correos, mensajes, publicaciones, invitaciones",
  "approvalRules.kind.delete.detail": "Quitar archivos, registros o mensajes",
  "approvalRules.kind.edit.detail": "Escribir y editar archivos en su equipo",
  "approvalRules.kind.run.detail": "Programas y scripts en su equipo",
  "approvalRules.kind.web.detail": "Leer páginas y hacer búsquedas",
  "approvalRules.kind.computer.detail": "Tu pantalla, tus archivos y tus apps",
  "approvalRules.kind.self.detail": "Sus rutinas, habilidades, perfil y modelo",
  "approvalRules.kind.other.detail": "Lo que no encaja en nada de lo anterior",
} satisfies MessageTable;
