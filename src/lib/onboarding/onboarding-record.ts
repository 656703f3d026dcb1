import type { Configuration, OnboardingRecord } from "@/lib/records/config";

/** Increment this to show the welcome flow to every user again. */
const ONBOARDING_VERSION = 1;

/** A partial update that the backend merges into the configuration. */
export interface OnboardingPatch {
  readonly onboarding: OnboardingRecord;
}

export interface WelcomeFacts {
  readonly remoteClient: boolean;
  /** Whether this browser passed the e-mail step that the welcome flow has replaced. */
  readonly legacyDone: boolean;
}

export function onboardingDue(config: Configuration | null, { remoteClient, legacyDone }: WelcomeFacts): boolean {
  if (remoteClient || !config) return false;
  const { onboarding } = config;
  return onboarding.completedAt ? !welcomeCompleted(onboarding) : !legacyDone;
}

/** Whether the user has finished or skipped the current version of the welcome flow. */
export function welcomeCompleted(record: OnboardingRecord | undefined): boolean {
  return Boolean(record?.completedAt) && (record?.version ?? 0) >= ONBOARDING_VERSION;
}

export function onboardingCompletion(now = new Date()): OnboardingPatch {
  return { onboarding: { completedAt: now.toISOString(), version: ONBOARDING_VERSION } };
}

export function hintSeen(record: OnboardingRecord | undefined, id: string): boolean {
  return record?.hintsSeen?.includes(id) ?? false;
}

/** Whether the guided tour is running or will start when the user returns. Other hints wait until it has ended. */
export function tourPending(record: OnboardingRecord | undefined): boolean {
  return welcomeCompleted(record) && !hintSeen(record, "tour.done");
}

/** Returns the update that marks a hint as seen, or null if it is already marked. */
export function markHintSeen(record: OnboardingRecord | undefined, id: string): OnboardingPatch | null {
  if (hintSeen(record, id)) return null;
  return { onboarding: { hintsSeen: [...(record?.hintsSeen ?? []), id] } };
}

/** The ids of the seen hints, without the steps of the guided tour ("tour.…"). */
export function hintsWithoutTour(record: OnboardingRecord | undefined): string[] {
  return (record?.hintsSeen ?? []).filter((id) => !id.startsWith("tour."));
}
