import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} veut utiliser",
  "computerAsk.title": "{name} veut {what}",
  "computerAsk.what.files": "utiliser vos fichiers",
  "computerAsk.what.command": "exécuter « {commands} »",
  "computerAsk.what.commands": "exécuter des commandes",
  "computerAsk.what.screen": "utiliser votre écran, votre souris et votre clavier",
  "computerAsk.what.other": "utiliser « {capability} »",
  "computerAsk.hint":
    "Sur cet ordinateur. Si vous choisissez Autoriser, l’accès est partagé avec Orvane pour ce fil ; vous pouvez appuyer sur Arrêter à tout moment.",
  "computerAsk.allow": "Autoriser",
  "computerAsk.allowing": "Autorisation…",
  "computerAsk.deny": "Refuser",
} satisfies MessageTable;
