export const companyBackup = {
  "companyBackup.title": "Company cloud backups",
  "companyBackup.account": "{organization} · {email}",
  "companyBackup.managedScope":
    "Your snapshots are available only to your signed-in company account, across your connected computers. Other members cannot restore them. Automatic backups are off unless you enable them.",
  "companyBackup.managedEncryption":
    "No backup password needed. Archives stay encrypted, with encryption keys protected by the backup service. This is service-managed encryption, not end-to-end encryption.",
  "companyBackup.managedUploadWarning":
    "Upload an encrypted copy of THIS current workspace to your {organization} account ({email})? It may contain personal conversations and files. Continue only if you want this workspace stored there.",
  "companyBackup.managedPrivacy":
    "Chats, drafts, and user files are not automatically redacted and may contain pasted secrets. Only back up data you want stored with this service.",
  "companyBackup.daily": "Daily backups",
  "companyBackup.enableSchedule": "Enable daily backups",
  "companyBackup.scheduleHelp":
    "Once a day while this app's window is open. Busy workspaces wait; missed days are not replayed.",
  "companyBackup.scheduleWarning":
    "Automatically upload an encrypted copy of THIS current workspace to your {organization} account ({email}), starting in 24 hours. This includes future changes and may contain personal conversations and files. It does not create a separate Work workspace.",
  "companyBackup.schedulePassword": "Password for daily backups",
  "companyBackup.included": "What’s included and excluded?",
  "companyBackup.scheduleConsent":
    "I want this workspace, including future personal data it may contain, backed up to this company account every day.",
  "companyBackup.scheduleFailed":
    "The daily backup setting could not be saved. Unlock your system keychain and check your company connection, then try again.",
  "companyBackup.nextBackup": "Next attempt: {date}",
  "companyBackup.lastScheduledBackup": "Last scheduled backup: {date}",
  "companyBackup.create": "Back up this workspace",
  "companyBackup.restore": "Restore this backup",
  "companyBackup.delete": "Delete cloud backup",
  "companyBackup.refresh": "Refresh cloud backups",
  "companyBackup.cancel": "Cancel",
  "companyBackup.cancelTransfer": "Cancel transfer",
  "companyBackup.loading": "Loading your cloud backups…",
  "companyBackup.working": "Working on your cloud backup…",
  "companyBackup.loadFailed": "Cloud backups could not be loaded. Check your company connection, then refresh.",
  "companyBackup.actionFailed":
    "This backup operation could not complete. Check the password, available disk space, and company connection before trying again.",
  "companyBackup.restoreFailed":
    "The replacement could not be confirmed. Check local backup status before trying again; if a replacement is already staged, fully quit and reopen the app.",
  "companyBackup.quota": "{used} of {total} used or reserved · Up to {count} snapshots kept after a successful backup.",
  "companyBackup.pending":
    "{count} unfinished uploads or cleanups. Only completed, validated snapshots can be restored.",
  "companyBackup.empty": "No completed cloud backups yet.",
  "companyBackup.unknownDate": "Date unavailable",
  "companyBackup.uploadWarning":
    "Upload an encrypted copy of this workspace to your {organization} account ({email})? It may contain personal conversations and files.",
  "companyBackup.previewHelp":
    "Download, check, and preview this encrypted backup first. Your current workspace is not replaced until you review the preview and type REPLACE.",
  "companyBackup.deleteWarning":
    "Permanently delete only the cloud archive shown above. Your current workspace and other snapshots stay unchanged. This cloud copy cannot be recovered.",
  "companyBackup.confirmDelete": "Type DELETE to confirm",
  "companyBackup.progress": "Backup transfer progress",
  "companyBackup.transferred": "{done} of {total}",
  "companyBackup.scheduleStatus.off": "Off — no scheduled uploads.",
  "companyBackup.scheduleStatus.waiting": "On — waiting for the next backup.",
  "companyBackup.scheduleStatus.running": "Creating today’s encrypted backup…",
  "companyBackup.scheduleStatus.paused": "Waiting for the local workspace and company connection to be ready.",
  "companyBackup.scheduleStatus.error": "The last attempt did not complete. Your existing backups are unchanged.",
  "companyBackup.phase.exporting": "Creating encrypted backup…",
  "companyBackup.phase.reading": "Checking encrypted backup…",
  "companyBackup.phase.uploading": "Uploading encrypted backup…",
  "companyBackup.phase.completing": "Finalizing cloud backup…",
  "companyBackup.phase.downloading": "Downloading encrypted backup…",
  "companyBackup.phase.validating": "Checking downloaded backup…",
  "companyBackup.phase.preparing": "Preparing backup preview…",
  "companyBackup.phase.ready": "Backup transfer complete.",
} as const;
