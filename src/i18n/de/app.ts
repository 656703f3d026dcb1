import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "Noch keine Bots. Erstelle deinen ersten und chatte los.",
  "app.empty.connecting": "Verbindung zu Orvane wird hergestellt…",
  "app.empty.connectingHint":
    "Bei einer langsamen Verbindung dauert das einen Moment. Prüfe dein Internet, wenn es hier nicht weitergeht.",
  "app.updated":
    "Orvane wurde aktualisiert. Lade die Seite neu, um weiterzumachen. Nicht gesendete Nachrichten bleiben erhalten.",
  "app.reload": "Neu laden",
  "app.partMissing":
    "Dieser Teil von Orvane konnte nicht geladen werden. Prüfe deine Verbindung oder lade die Seite neu.",
} satisfies MessageTable;
