export const agentImport = {
  "agentImport.title": "Import from Grok Bot",
  "agentImport.description": "Bring your Grok Bot agents over: instructions, avatars, skills, routines and memories.",
} as const;
