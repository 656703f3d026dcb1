export const teamImport = {
  "teamImport.backupCopies": "Imported bots and teams are added as new copies; duplicate names get numbered.",
  "teamImport.newSection": "",
} as const;
