/**
 * What the workspace offers, and the person's own choices. No field ever holds a credential: `configured` tells that
 * there is one. A `config` frame carries the record without `anthropic`, `openaiCompat` and `fleet` on to the store.
 */
export interface Configuration {
  readonly anthropic?: Configured;
  readonly xai: Configured;
  readonly openaiCompat?: Configured;
  readonly edition: { readonly edition: string; readonly features: readonly string[] };
  readonly fleet?: { readonly available: boolean };
  readonly composio: Configured & { readonly mode: string };
  readonly box: Configured;
  readonly vps: Configured & { readonly sshAlias: string };
  readonly rooms: { readonly turnTimeoutMinutes: number };
  readonly threads: { readonly maxConcurrentPerBot: number };
  readonly localVm: { readonly mode: string; readonly maxInstances: number };
  readonly opencodeGo: Configured;
  readonly tts: Configured & { readonly ready: boolean; readonly voice: string; readonly provider: string };
  readonly imageGen: Configured & { readonly provider: string };
  /** Missing while nobody is signed in. */
  readonly profile?: { readonly name: string; readonly email?: string };
  /** Empty to follow the system. */
  readonly language: string;
  readonly features: FeatureSwitches;
  readonly onboarding: OnboardingRecord;
  readonly browserEngine: BrowserEngineStatus;
  readonly browserProfiles: readonly { readonly id: string; readonly name: string }[];
  readonly budgets?: { readonly monthlyUsd: number; readonly warnAtPercent: number };
  readonly billing?: { readonly currency: string; readonly prices: Readonly<Record<string, ModelPrice>> };
}

interface Configured {
  readonly configured: boolean;
}

export interface FeatureSwitches {
  readonly skillAuthoring: boolean;
  readonly showToolCalls: boolean;
  readonly browser: boolean;
  readonly sharedComputers: boolean;
  readonly claudeUserMcp: boolean;
  readonly [feature: string]: boolean;
}

/** How far the person came in the welcome, the tour and the tips. Nothing is known of a person who is new. */
export interface OnboardingRecord {
  /** ISO time; empty or missing until the welcome was completed. */
  readonly completedAt?: string;
  /** The version of the welcome that was completed. */
  readonly version?: number;
  /** Ids of tour steps and tips. */
  readonly hintsSeen?: readonly string[];
}

export interface BrowserEngineStatus {
  readonly kind: "engine" | "unavailable";
  readonly installable?: boolean;
  readonly installing?: boolean;
  readonly installError?: string;
  readonly reason?: string;
}

/** In the workspace's currency, for a million tokens. Without a cached price, cached input costs what input costs. */
export interface ModelPrice {
  readonly inputPerMillion: number;
  readonly outputPerMillion: number;
  readonly cachedInputPerMillion?: number;
}
