import { useSyncExternalStore } from "react";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const REPLY_SOUND_KEY = "vym-reply-sound";
const REPLY_SOUND_FILE = "/sounds/reply-pop.mp3";
const PAUSE_BETWEEN_SOUNDS_MS = 1500;

/** Overrides the stored setting once the user changes it in this page. */
let enabledNow: boolean | undefined;
let player: HTMLAudioElement | undefined;
let lastPlayedAt = Number.NEGATIVE_INFINITY;
const listeners = new Set<() => void>();

export function useReplySound(): boolean {
  return useSyncExternalStore(watch, isReplySoundEnabled);
}

export function setReplySoundEnabled(enabled: boolean): void {
  enabledNow = enabled;
  writeStoredText(REPLY_SOUND_KEY, enabled ? "1" : "0");
  for (const changed of listeners) changed();
}

/** Plays the new-reply sound unless it is disabled or has just played. `force` skips both checks, for previews. */
export function playReplySound(force = false): boolean {
  const now = Date.now();
  if (typeof Audio === "undefined") return false;
  if (!force && (!isReplySoundEnabled() || now - lastPlayedAt < PAUSE_BETWEEN_SOUNDS_MS)) return false;
  try {
    player ??= new Audio(REPLY_SOUND_FILE);
    player.volume = 0.6;
    player.currentTime = 0;
    player.play().catch(() => {}); // browsers may block audio before the first click
  } catch {
    return false;
  }
  lastPlayedAt = now;
  return true;
}

function isReplySoundEnabled(): boolean {
  return enabledNow ?? readStoredText(REPLY_SOUND_KEY) !== "0";
}

function watch(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}
