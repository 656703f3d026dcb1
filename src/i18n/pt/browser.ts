import type { MessageTable } from "../en";

export const browser = {
  "browser.notInstalled":
    "O navegador integrado ainda não está disponível no Orvane — seu bot navega na web pelo próprio computador na nuvem.",
  "browser.noEngine": "Este servidor não tem um mecanismo de navegador.",
} satisfies MessageTable;
