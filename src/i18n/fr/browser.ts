import type { MessageTable } from "../en";

export const browser = {
  "browser.notInstalled":
    "Le navigateur intégré n’est pas encore disponible sur Orvane — votre bot navigue sur le web depuis son propre ordinateur cloud.",
  "browser.noEngine": "Ce serveur n’a pas de moteur de navigateur.",
} satisfies MessageTable;
