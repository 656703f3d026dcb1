export const teamImport = {
  "teamImport.backupCopies": "Imported bots and teams are added as new copies; duplicate names get numbered.",
  "teamImport.newSection": "Adds a new team for {name}. Existing teams stay unchanged; duplicate names get numbered.",
} as const;
