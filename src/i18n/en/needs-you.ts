export const needsYou = {
  "needsYou.empty": "Nothing needs you. Your bots are on it.",
  "needsYou.approvals": "Approvals",
  "needsYou.denyAria": "Deny: {title}",
  "needsYou.allowAria": "Allow: {title}",
  "needsYou.failedRuns": "Routines that didn't run",
  "needsYou.missed": "Missed its time",
  "needsYou.failed": "Failed",
  "needsYou.waiting": "Waiting for your answer",
} as const;
