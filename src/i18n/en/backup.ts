export const backup = {
  "backup.scope":
    "A password-protected backup of this workspace: bots, conversations, instructions, local files, and non-secret settings. Drafts and preferences from this browser are included.",
  "backup.excluded": "",
  "backup.privacy":
    "Chats, drafts, and user files are not automatically redacted and may contain pasted secrets. Keep this backup private and save its password safely; it cannot be recovered.",
  "backup.export": "",
  "backup.passwordHint": "",
  "backup.exportPassword": "",
  "backup.confirmPassword": "",
  "backup.exporting": "",
  "backup.downloadAgain": "",
  "backup.import": "",
  "backup.importHint":
    "Choose an encrypted .vymbackup file and validate it before changing anything. Backups support up to 10 GB of workspace data. Older team backups and shareable templates can still be imported from Templates.",
  "backup.file": "",
  "backup.importPassword": "",
  "backup.validate": "",
  "backup.validating": "",
  "backup.preview": "",
  "backup.date": "",
  "backup.version": "",
  "backup.bots": "",
  "backup.groups": "",
  "backup.threads": "",
  "backup.messages": "",
  "backup.files": "",
  "backup.bytes": "",
  "backup.exclusions": "",
  "backup.replaceWarning":
    "This replaces the current workspace; it does not merge. A recoverable safety backup of the current workspace is kept before replacement. Restart is required.",
  "backup.trustWarning":
    "Only restore backups you trust: instructions, skills, and bot permissions are restored too. Reconnect accounts as needed. Routines, webhooks, and calendar calls arrive paused; pending work is not resumed.",
  "backup.confirmReplace": "",
  "backup.replace": "",
  "backup.restoring": "",
  "backup.restart":
    "The backup is ready to restore. Fully quit Orvane Zoravar and reopen it to finish. For a self-hosted server, restart the server process, then reload this browser. Do not just close this window.",
  "backup.recovering": "",
  "backup.skipDrafts": "",
  "backup.skipDraftsHint":
    "Keep this browser’s current drafts and preferences. This does not undo the workspace restore.",
  "backup.serverBusy": "",
  "backup.checkStatus": "",
} as const;
