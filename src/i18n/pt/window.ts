import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "Minimizar",
  "window.maximize": "Maximizar",
  "window.restore": "Restaurar",
  "window.close": "Fechar",
  "window.mode.orvane": "Seus bots, conversas e chats em grupo",
  "window.mode.code": "Agentes de programação neste computador",
  "window.mode.design": "Pranchetas que seus agentes podem editar",
  "window.mode.switch": "Alternar entre {names}",
  "window.mode.codeWaits": "Um chat no Code espera por você",
  "window.mode.codeNews": "Um chat no Code tem novidades para você",
} satisfies MessageTable;
