import type { MessageTable } from "../en";

export const team = {
  "team.create": "Team erstellen",
  "team.name": "Teamname",
  "team.closeDialog": "Team-Dialog schließen",
  "team.duplicate": "Ein Team mit diesem Namen existiert bereits.",
  "team.moveIntro": "Wähle vorhandene Bots, die hierher verschoben werden sollen.",
  "team.createIntro": "Beginne leer oder wähle vorhandene Bots, die hierher verschoben werden sollen.",
  "team.moveWarning":
    "Das Verschieben ändert, mit wem sie zusammenarbeiten können und welche gemeinsamen Anweisungen sie lesen. Ihre Chats bleiben bei ihnen.",
  "team.existingBots": "Vorhandene Bots",
  "team.noBots": "Keine weiteren Bots zum Verschieben. Du kannst später Bots hinzufügen.",
  "team.saving": "Wird gespeichert…",
  "team.move": "Bots verschieben",
  "team.moveTo": "Bots nach {name} verschieben",
  "team.moveOne": "1 Bot verschieben",
  "team.moveMany": "{count} Bots verschieben",
  "team.moveSelected": "Ausgewählte Bots verschieben",
  "team.addBots": "Bots hinzufügen",
  "team.addBotsTo": "Bots zu {name} hinzufügen",
  "team.renameEmpty": "Leeres Team umbenennen",
  "team.renameAria": "Team {name} umbenennen",
  "team.deleteEmpty": "Leeres Team löschen",
  "team.deleteAria": "Team {name} löschen",
  "team.deleteTitle": "Team {name} löschen?",
  "team.deleteDescription":
    "Das löscht das leere Team und seine gemeinsamen Anweisungen. Das lässt sich nicht rückgängig machen.",
  "team.delete": "Team löschen",
  "team.empty": "Noch keine Bots in diesem Team",
  "team.organizationHint":
    "Ein Team legt fest, welche Bots zusammenarbeiten und welche gemeinsamen Anweisungen sie lesen.",
  "team.instructions": "Gemeinsame Anweisungen",
  "team.instructionsTitle": "Gemeinsame Anweisungen von {name}",
  "team.instructionsEdit": "Gemeinsame Anweisungen von {name} bearbeiten",
  "team.instructionsHint":
    "Gemeinsame Anweisungen sieht jeder Bot dieses Teams zu Beginn jedes Zugs. Nur du kannst sie bearbeiten.",
  "team.instructionsClose": "Gemeinsame Anweisungen schließen",
  "team.instructionsLoading": "Gemeinsame Anweisungen werden geladen",
  "team.instructionsSave": "Gemeinsame Anweisungen speichern",
  "team.instructionsDiscard": "Nicht gespeicherte Änderungen an diesen gemeinsamen Anweisungen verwerfen?",
} satisfies MessageTable;
