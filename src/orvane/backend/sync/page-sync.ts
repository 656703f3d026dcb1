import { emitBotFrames } from "../runtime/bots/load-bots";
import { findBot } from "../runtime/bots/registry";
import { onRoomsChanged } from "../runtime/group-chats/group-chat-list";
import { onPreferencesReplaced, onPreferencesSaved } from "../runtime/preferences/bot-preferences";
import { isSyncedField } from "../runtime/preferences/synced-preferences";
import { followTeams } from "../runtime/teams/teams";
import { botPreferencesStore } from "./bot-preferences-store";
import { createClientStateSync } from "./client-state-sync";
import { groupChatsStore } from "./group-chats-store";

const FLUSH_TIMEOUT_MS = 3000;

const sync = createClientStateSync([botPreferencesStore, groupChatsStore]);

/**
 * Starts syncing with the user's other devices and emits incoming changes to the UI. Returns a function that stops it.
 */
export function startClientStateSync(): () => void {
  const stops = [
    onPreferencesSaved((fields) => fields.some(isSyncedField) && sync.markSyncedStoreChanged(botPreferencesStore)),
    onRoomsChanged(() => sync.markSyncedStoreChanged(groupChatsStore)),
    onPreferencesReplaced((botIds) => emitBotFrames(botIds.flatMap((id) => findBot(id) ?? []))),
    followTeams(),
    sync.start(),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Merges in the changes from the user's other devices. Resolves to false if the fetch failed. */
export const pullClientState = sync.pull;

/** Pushes pending local changes to the platform now. Waits a few seconds at most and never rejects. */
export async function flushClientState(): Promise<void> {
  await Promise.race([sync.flush(), new Promise((resolve) => setTimeout(resolve, FLUSH_TIMEOUT_MS))]);
}
