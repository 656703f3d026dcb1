import { ignored } from "@shared/errors/ignored";
import { createStoredSwitch, useStoredSwitch } from "@/lib/storage/stored-switch";

const REPLY_SOUND_FILE = "/sounds/reply-pop.mp3";
const PAUSE_BETWEEN_SOUNDS_MS = 1500;

const replySound = createStoredSwitch("vym-reply-sound", true);
let player: HTMLAudioElement | undefined;
let lastPlayedAt = Number.NEGATIVE_INFINITY;

export function useReplySound(): boolean {
  return useStoredSwitch(replySound);
}

export function setReplySoundEnabled(enabled: boolean): void {
  replySound.set(enabled);
}

/** Plays the new-reply sound unless it is disabled or has just played. `force` skips both checks, for previews. */
export function playReplySound(force = false): boolean {
  const now = Date.now();
  if (typeof Audio === "undefined") return false;
  if (!force && (!replySound.isOn() || now - lastPlayedAt < PAUSE_BETWEEN_SOUNDS_MS)) return false;
  try {
    player ??= new Audio(REPLY_SOUND_FILE);
    player.volume = 0.6;
    player.currentTime = 0;
    player.play().catch(ignored("browsers may block audio before the first click"));
  } catch {
    return false;
  }
  lastPlayedAt = now;
  return true;
}
