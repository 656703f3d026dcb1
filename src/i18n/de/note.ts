import type { MessageTable } from "../en";

export const note = {
  "note.title": "Kommentar hinzufügen",
  "note.placeholder": "Dein Kommentar für den Bot…",
  "note.hint": "Strg+Eingabe zum Hinzufügen",
  "note.cancel": "Abbrechen",
  "note.add": "Hinzufügen",
  "note.comment": "Kommentieren",
  "note.sourceReply": "Antwort von {name} um {time}",
  "note.sourceReplyNoTime": "Antwort von {name}",
  "note.region": "Bereich kommentieren",
  "note.regionHint": "Zieh einen Rahmen um das, was du kommentieren möchtest",
  "note.regionFailed": "Der Snapshot konnte nicht gespeichert werden",
} satisfies MessageTable;
