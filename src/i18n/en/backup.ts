export const backup = {
  "backup.scope":
    "A password-protected backup of this workspace: bots, conversations, instructions, local files, and non-secret settings. Drafts and preferences from this browser are included.",
  "backup.excluded":
    "Saved account credentials and connections are not included: reconnect your accounts on the other computer. Credentials already there stay unchanged. Sign-ins of external command-line tools and the disks of remote virtual computers are not included either.",
  "backup.privacy":
    "Chats, drafts, and user files are not automatically redacted and may contain pasted secrets. Keep this backup private and save its password safely; it cannot be recovered.",
  "backup.export": "Export full backup",
  "backup.passwordHint": "Use a password of at least 12 characters. You will need it to import this backup.",
  "backup.exportPassword": "Backup password",
  "backup.confirmPassword": "Confirm backup password",
  "backup.exporting": "Creating encrypted backup…",
  "backup.downloadAgain": "Download {filename}",
  "backup.import": "Import backup",
  "backup.importHint":
    "Choose an encrypted .vymbackup file and validate it before changing anything. Backups support up to 10 GB of workspace data. Older team backups and shareable templates can still be imported from Templates.",
  "backup.file": "Backup file",
  "backup.importPassword": "Password for this backup",
  "backup.validate": "Validate backup",
  "backup.validating": "Validating backup…",
  "backup.preview": "Validated backup",
  "backup.date": "Created",
  "backup.version": "App version",
  "backup.bots": "Bots",
  "backup.groups": "Groups",
  "backup.threads": "Threads",
  "backup.messages": "Messages",
  "backup.files": "Files",
  "backup.bytes": "Uncompressed bytes",
  "backup.exclusions": "Not included",
  "backup.replaceWarning":
    "This replaces the current workspace; it does not merge. A recoverable safety backup of the current workspace is kept before replacement. Restart is required.",
  "backup.trustWarning":
    "Only restore backups you trust: instructions, skills, and bot permissions are restored too. Reconnect accounts as needed. Routines, webhooks, and calendar calls arrive paused; pending work is not resumed.",
  "backup.confirmReplace": "Type REPLACE to confirm",
  "backup.replace": "Replace workspace",
  "backup.restoring": "Preparing replacement…",
  "backup.restart":
    "The backup is ready to restore. Fully quit Orvane Zoravar and reopen it to finish. For a self-hosted server, restart the server process, then reload this browser. Do not just close this window.",
  "backup.recovering": "Restoring this browser’s saved drafts and preferences…",
  "backup.skipDrafts": "Continue without restoring drafts",
  "backup.skipDraftsHint":
    "Keep this browser’s current drafts and preferences. This does not undo the workspace restore.",
  "backup.serverBusy": "A workspace backup operation is already running.",
  "backup.checkStatus": "Checking backup availability…",
} as const;
