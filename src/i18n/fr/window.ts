import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "Réduire",
  "window.maximize": "Agrandir",
  "window.restore": "Restaurer",
  "window.close": "Fermer",
  "window.mode.orvane": "Vos bots, fils et discussions de groupe",
  "window.mode.code": "Agents de programmation sur cet ordinateur",
  "window.mode.design": "Des plans de travail que vos agents peuvent modifier",
  "window.mode.switch": "Basculer entre {names}",
  "window.mode.codeWaits": "Une discussion dans Code vous attend",
  "window.mode.codeNews": "Une discussion dans Code a du nouveau pour vous",
} satisfies MessageTable;
