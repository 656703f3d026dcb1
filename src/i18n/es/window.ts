import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "Minimizar",
  "window.maximize": "Maximizar",
  "window.restore": "Restaurar",
  "window.close": "Cerrar",
  "window.mode.orvane": "Tus bots, hilos y chats grupales",
  "window.mode.code": "Agentes de programación en este ordenador",
  "window.mode.design": "Mesas de trabajo que tus agentes pueden editar",
  "window.mode.switch": "Cambiar entre {names}",
  "window.mode.codeWaits": "Un chat de Code te espera",
  "window.mode.codeNews": "Un chat de Code tiene novedades para ti",
} satisfies MessageTable;
