export const noEngines = {
  "noEngines.title": "Install an AI engine to get started",
  "noEngines.intro":
    "{app} doesn't ship a model of its own — your bots run on an AI CLI installed on this computer, using your existing login. Set up any one of these and your bots come alive.",
} as const;
