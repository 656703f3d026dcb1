/**
 * Every localStorage key and IndexedDB database of the page, and whose data it holds:
 * - "user": one account's data. It is kept aside while another account uses this browser.
 * - "session": deleted when the user signs out.
 * - "browser": shared by all accounts that use this browser.
 */
type Owner = "user" | "session" | "browser";

const KEYS = {
  // Unsent messages and unsaved input
  "vym-drafts": "user",
  "vym-draft-attachments": "user",
  "vym-draft-replies": "user",
  "vym-draft-channel-modes": "user",
  "vym-draft-send-ids": "user",
  "vym-draft-outbox": "user",
  "vym-draft-times": "user",
  "vym-kept-inputs": "user",
  "vym-incomplete-imports": "user",

  // Bots, threads, rooms and routines
  "orvanebot.sync.v1": "user",
  "orvanebot.bots.v1": "user",
  "orvanebot.rooms.v1": "user",
  "orvanebot.roomRounds.v1": "user",
  "orvanebot.roomCopies.v1": "user",
  "orvanebot.teams.v1": "browser", // one entry per user id
  "orvanebot.threadsAtWork.v1": "user",
  "orvanebot.lastConversation.v1": "user",
  "orvanebot.last-seen.v1": "user",
  "orvanebot.dismissed-errors.v1": "user",
  "orvanebot.nudges.v1": "user",
  "orvanebot.madeGoal.v1": "user",
  "orvanebot.madeRoutine.v1": "user",
  "orvanebot.routines.v1": "user",
  "orvanebot.routineRunsSeen.v1": "user",
  "orvanebot.routineRunsStarted.v1": "user",
  "orvanebot.routineRunThreads.v1": "user",
  "orvanebot.routineRuns.v1": "user",
  "orvanebot.mcp-servers.v1": "user",
  "orvanebot.images.order.v1": "user",
  "orvane.memory-journal.v1": "user",
  "orvane.cloudRooms.seatChecks": "user",
  "orvanebot.cloudRooms.prefs.v1": "user",
  "orvanebot.cloudRooms.collapsed": "user",
  "orvane-thread-previews": "user",
  "orvane-pinned-threads": "user",
  "orvane.phone.collapsedTeams.v1": "user",
  "opennibbbot.sidebarCollapsedSections.v1": "user",
  "opennibbbot.sidebarSectionOrder.v1": "user",
  "vym-connected-apps": "user",
  "vym-webhook-credentials": "user",
  "orvanebot.vym-webhook-credentials": "user",
  "orvane.design.last-folder.v1": "user",
  "orvane.design.crashes.v1": "user",

  // The account's settings
  "orvanebot.config.v1": "user",
  "vym-email-gate": "user",
  "orvanebot.quiet-hours.v1": "user",
  "orvanebot.key": "user",
  "orvanebot.fishKey": "user",

  // The sign-in, and what it gives access to
  "orvanebot.ide.pairing": "session",
  "orvane.ide.chat-cache.v1": "session",
  "orvanebot.ide.seenPending": "session",
  "orvane.ide.focus-taken": "session",
  "orvane.push-device.v1": "session",
  "orvane.analytics.person": "session",
  "orvanebot.signing-out.v1": "session",
  "orvane.app-mode.v1": "session", // a new account starts with its welcome, which the other modes would cover

  // The browser's appearance and capabilities
  "vym-skin": "browser",
  "vym-mascot-style": "browser",
  "orvanebot.mascot-eyes.v1": "browser",
  "vym-show-threads": "browser",
  "vym-send-key": "browser",
  "vym-reply-sound": "browser",
  "vym-computer-panel-width": "browser",
  "orvanebot.simple-mode.v1": "browser",
  "orvanebot.workspace.view": "browser",
  "opennibbbot.sidebarDensity": "browser",
  "opennibbbot.sidebarAttentionPinned.v1": "browser",
  "opennibbbot.remote-voice.v1": "browser",
  "orvane.activityPanel.position": "browser",
  "orvane.diskCardDismissedAt": "browser",
  "orvane.dictation.mic.v1": "browser",
  "orvane.dictation.engine.v1": "browser",
  "orvane.live.tipSeen": "browser",
  "orvane.live.playerUnavailable.v2": "browser",
  "orvane.design.grids.v1": "browser",
  "orvane.design.rulers.v1": "browser",
  "orvane.design.engine.v1": "browser",
  "orvane.design.export.v1": "browser",
  "orvane.design.video.v1": "browser",
  "orvane.design.code-format.v1": "browser",
  "orvane.design.defaults.v1": "browser",
  "orvanebot.pat": "browser", // the sign-in itself, from an earlier version; `secrets.ts` moves it
  "orvanebot.sync.owner.v1": "browser",
  "orvanebot.databases.owner.v1": "browser",
  "vym-installed": "browser",
  "vym-analytics-opt-out": "browser",
  "vym-pending-workspace-restore": "browser",
} as const satisfies Record<string, Owner>;

/** Owners of keys that end with an id or a name, by their prefix. */
const PREFIXES = {
  "vym-team-canvas:": "user",
  "orvane.design.session.v2:": "user",
  "orvane.design.boardchats.v1:": "user",
  "orvane.design.auto.v2:": "user",
  "orvane.threadScope.": "browser",
  "vym-computer-panel-view:": "browser",
  "orvane.live.layout.": "browser",
  "orvane.design.model.v2:": "browser",
  "orvane.design.thinking.v1:": "browser",
} as const satisfies Record<string, Owner>;

const DATABASES = {
  "orvanebot.drafts": "user",
  "orvanebot.uploads": "user",
  "orvanebot.code-photos": "user",
  "orvanebot.design-pictures": "user",
  "orvanebot.images": "user",
  "orvanebot.page-items": "user",
  "orvanebot.avatars": "user",
  "orvanebot.registry": "user",
  "orvanebot.sends": "user",
  "orvanebot.meetings": "user",
  "orvanebot.keys": "browser",
  "orvanebot.secrets": "browser", // the sign-in itself
} as const satisfies Record<string, Owner>;

export type StoredKey = keyof typeof KEYS | `${keyof typeof PREFIXES}${string}`;
export type DatabaseName = keyof typeof DATABASES;

export function isStoredKey(key: string): key is StoredKey {
  return ownerOfKey(key) !== undefined;
}

export function ownerOfKey(key: string): Owner | undefined {
  const known: Readonly<Record<string, Owner>> = KEYS;
  return known[key] ?? Object.entries(PREFIXES).find(([prefix]) => key.startsWith(prefix))?.[1];
}

export function isUserDatabase(name: DatabaseName): boolean {
  return DATABASES[name] === "user";
}
