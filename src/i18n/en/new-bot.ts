export const newBot = {
  "newBot.profileFailed":
    "Your bot was created, but its preset could not be fully applied. Review its instructions in settings: {error}",
  "newBot.intro": "Start from a job, or from nothing. You can change everything afterwards.",
  "newBot.blank": "Blank bot",
  "newBot.blankDescription": "No preset instructions. Send it /setup to shape its role.",
} as const;
