/** The localStorage keys that a workspace backup and a company backup include. A restore clears and rewrites them. */
export const BACKUP_BROWSER_KEYS = [
  "vym-drafts",
  "vym-draft-attachments",
  "vym-draft-send-ids",
  "vym-draft-channel-modes",
  "vym-skin",
  "vym-show-threads",
  "opennibbbot.sidebarDensity",
  "opennibbbot.sidebarCollapsedSections.v1",
  "opennibbbot.sidebarSectionOrder.v1",
  "vym-analytics-opt-out",
  "opennibbbot.remote-voice.v1",
] as const;
