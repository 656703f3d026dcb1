export const botProfile = {
  "botProfile.aria": "",
  "botProfile.looksAfter": "",
  "botProfile.newThread": "",
  "botProfile.responsibilities": "",
  "botProfile.responsibilitiesDetail": "",
  "botProfile.kick": "",
  "botProfile.kickDetail": "",
  "botProfile.allSettings": "",
} as const;
