export const noEngines = {
  "noEngines.title": "noEngines.intro",
  "noEngines.intro": "",
} as const;
