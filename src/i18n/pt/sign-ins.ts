import type { MessageTable } from "../en";

export const signIns = {
  "signIns.title": "Logins salvos",
  "signIns.open": "Faça login e feche essa janela para salvá-lo",
  "signIns.error": "Não foi possível abrir: {error}",
  "signIns.signedIn": "Login feito em: {sites}",
  "signIns.empty": "Faça login uma vez e os bots já começam com ele. Eles nunca veem sua senha",
  "signIns.clearHint": "Esquecer todos os logins salvos",
  "signIns.clear": "Limpar",
  "signIns.show": "Mostrar",
  "signIns.add": "Adicionar",
  "signIns.signIn": "Entrar",
} satisfies MessageTable;
