import { announceBots } from "../runtime/bots/load-bots";
import { findBot } from "../runtime/bots/registry";
import { onPreferencesReplaced, onPreferencesSaved } from "../runtime/preferences/bot-preferences";
import { isSyncedField } from "../runtime/preferences/synced-preferences";
import { botPreferencesStore } from "./bot-preferences-store";
import { createClientStateSync } from "./client-state-sync";

const SHARED_WITHIN_MS = 3000;

const sync = createClientStateSync([botPreferencesStore]);

/** Keeps this page in step with the person's other devices, and its screens with what comes from there. */
export function startClientStateSync(): () => void {
  const stops = [
    onPreferencesSaved((fields) => fields.some(isSyncedField) && sync.changed(botPreferencesStore)),
    onPreferencesReplaced((botIds) => announceBots(botIds.flatMap((id) => findBot(id) ?? []))),
    sync.start(),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Takes over what the person's other devices have changed. Answers false when that could not be found out. */
export const pullClientState = sync.pull;

/** Lets the person's other devices know at once what has changed here. Never fails, and nobody waits for it long. */
export async function shareClientState(): Promise<void> {
  await Promise.race([sync.flush(), new Promise((resolve) => setTimeout(resolve, SHARED_WITHIN_MS))]);
}
