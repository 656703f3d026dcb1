import type { Configuration, OnboardingRecord } from "@/lib/records/config";

/** Raised when everybody should see the welcome once more. */
export const ONBOARDING_VERSION = 1;

/** Sent to the configuration, which merges it into what it has. */
export interface OnboardingPatch {
  readonly onboarding: OnboardingRecord;
}

export interface WelcomeFacts {
  readonly remoteClient: boolean;
  /** This browser passed the e-mail gate that came before the welcome. */
  readonly legacyDone: boolean;
}

export function onboardingDue(config: Configuration | null, { remoteClient, legacyDone }: WelcomeFacts): boolean {
  if (remoteClient || !config) return false;
  const { completedAt, version = 0 } = config.onboarding;
  return completedAt ? version < ONBOARDING_VERSION : !legacyDone;
}

export function onboardingCompletion(now = new Date()): OnboardingPatch {
  return { onboarding: { completedAt: now.toISOString(), version: ONBOARDING_VERSION } };
}

export function hintSeen(record: OnboardingRecord | undefined, id: string): boolean {
  return record?.hintsSeen?.includes(id) ?? false;
}

/** Null when there is nothing to write. */
export function markHintSeen(record: OnboardingRecord | undefined, id: string): OnboardingPatch | null {
  if (hintSeen(record, id)) return null;
  return { onboarding: { hintsSeen: [...(record?.hintsSeen ?? []), id] } };
}
