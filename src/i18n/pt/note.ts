import type { MessageTable } from "../en";

export const note = {
  "note.title": "Adicionar um comentário",
  "note.placeholder": "Seu comentário para o bot…",
  "note.hint": "Ctrl+Enter para adicionar",
  "note.cancel": "Cancelar",
  "note.add": "Adicionar",
  "note.comment": "Comentar",
  "note.sourceReply": "Resposta de {name} às {time}",
  "note.sourceReplyNoTime": "Resposta de {name}",
  "note.region": "Comentar uma área",
  "note.regionHint": "Arraste para marcar a área que você quer comentar",
  "note.regionFailed": "Não foi possível salvar a captura",
} satisfies MessageTable;
