import type { MessageTable } from "../en";

export const place = {
  "place.cloud": "Computador na nuvem",
  "place.vm": "VM local",
  "place.local": "Este computador",
  "place.browser": "Navegador",
  "place.auto": "Automático",
  "place.off": "Desativado",
  "place.chipTitle": "Onde esta conversa trabalha",
  "place.chipAria": "Esta conversa trabalha em: {place}",
  "place.pinnedHere": "Definido para esta conversa",
  "place.fromBot": "Definido pelo bot",
  "place.live": "Em uso agora",
  "place.busy": "Espere o turno atual terminar para mudar isto.",
  "place.offHint": "O bot trabalha sem computador. Mude isso nas configurações dele.",
  "place.followBot": "Igual ao bot",
  "place.followBotDetail": "Usar a configuração do próprio bot, agora: {place}",
  "place.unavailable": "Ainda não configurado",
  "place.pinnedNote": "Esta conversa está fixada em: {place}. Mude isso na caixa de mensagem.",
} satisfies MessageTable;
