/** The localStorage keys included in a workspace backup. A restore clears and rewrites them. */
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

/** Holds the id of a restore in progress. */
export const PENDING_RESTORE_KEY = "vym-pending-workspace-restore";

export function snapshotBrowserState(storage: Storage = localStorage): Record<string, string> {
  const entries = BACKUP_BROWSER_KEYS.map((key) => [key, storage.getItem(key)] as const);
  return Object.fromEntries(entries.filter((entry): entry is [(typeof entry)[0], string] => entry[1] !== null));
}
