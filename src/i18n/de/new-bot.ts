import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed":
    "Dein Bot wurde erstellt, aber seine Vorlage konnte nicht vollständig übernommen werden. Prüfe seine Anweisungen in den Einstellungen: {error}",
  "newBot.intro": "Beginne mit einer Aufgabe oder bei null. Du kannst später alles ändern.",
  "newBot.blank": "Leerer Bot",
  "newBot.blankDescription": "Ohne vorgegebene Anweisungen. Schick ihm /setup, um seine Rolle zu formen.",
} satisfies MessageTable;
