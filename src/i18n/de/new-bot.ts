import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed":
    "Dein Bot wurde erstellt, aber seine Vorlage konnte nicht vollständig übernommen werden. Prüfe seine Anweisungen in den Einstellungen: {error}",
} satisfies MessageTable;
