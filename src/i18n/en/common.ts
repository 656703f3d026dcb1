export const common = {
  "common.checkAgain": "Check again",
  "common.checking": "Checking…",
  "common.save": "Save",
  "common.cancel": "Cancel",
  "common.close": "Close",
  "common.add": "Add",
  "common.delete": "Delete",
  "common.undo": "Undo",
  "common.tryAgain": "Try again",
  "common.dismiss": "Dismiss",
  "common.refresh": "Refresh",
  "common.refreshFailed": "Could not refresh: {reason}",
} as const;
