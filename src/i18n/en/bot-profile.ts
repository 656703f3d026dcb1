export const botProfile = {
  "botProfile.aria": "{name}'s profile",
  "botProfile.looksAfter": "Looks after",
  "botProfile.newThread": "New thread",
  "botProfile.responsibilities": "Responsibilities",
  "botProfile.responsibilitiesDetail": "Goals, schedule, what wakes it",
  "botProfile.kick": "Kick",
  "botProfile.kickDetail": "Stuck? Stop this turn and reconnect",
  "botProfile.allSettings": "All settings",
} as const;
