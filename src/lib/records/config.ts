/**
 * The workspace's features and the user's settings. It never contains credentials: `configured` only says whether one
 * is set. A `config` frame updates the store with this record, except for `anthropic`, `openaiCompat` and `fleet`.
 */
export interface Configuration {
  readonly anthropic?: Configured;
  readonly xai: Configured;
  readonly openaiCompat?: Configured & { readonly url?: string };
  readonly edition: { readonly edition: string; readonly features: readonly string[] };
  readonly fleet?: { readonly available: boolean };
  readonly composio: Configured & { readonly mode: string };
  readonly box: Configured;
  readonly vps: Configured & { readonly sshAlias: string };
  readonly rooms: { readonly turnTimeoutMinutes: number };
  readonly threads: { readonly maxConcurrentPerBot: number };
  readonly localVm: { readonly mode: string; readonly maxInstances: number };
  readonly opencodeGo: Configured;
  readonly tts: VoiceConfiguration;
  readonly imageGen: Configured & { readonly provider: string };
  /** The signed-in user; missing while nobody is signed in. */
  readonly profile?: { readonly name: string; readonly email?: string };
  /** The code of the app's language; empty to use the system language. */
  readonly language: string;
  readonly features: FeatureSwitches;
  readonly onboarding: OnboardingRecord;
  readonly browserEngine: BrowserEngineStatus;
  readonly browserProfiles: readonly { readonly id: string; readonly name: string }[];
  readonly budgets?: { readonly monthlyUsd: number; readonly warnAtPercent: number };
  readonly billing?: { readonly currency: string; readonly prices: Readonly<Record<string, ModelPrice>> };
}

export interface VoiceConfiguration extends Configured {
  readonly ready: boolean;
  /** The default voice, for bots without their own. */
  readonly voice: string;
  /** The speech provider; missing for the default one. */
  readonly provider?: string;
  /** The address and model of a self-hosted voice server. */
  readonly baseUrl?: string;
  readonly model?: string;
}

interface Configured {
  readonly configured: boolean;
}

interface FeatureSwitches {
  readonly skillAuthoring: boolean;
  readonly showToolCalls: boolean;
  readonly browser: boolean;
  readonly sharedComputers: boolean;
  readonly claudeUserMcp: boolean;
  readonly [feature: string]: boolean;
}

/** The user's progress through the welcome flow, the tour and the tips. Empty for a new user. */
export interface OnboardingRecord {
  /** When the user completed the welcome flow, as an ISO 8601 time; empty or missing until then. */
  readonly completedAt?: string;
  /** The version of the welcome flow that was completed. */
  readonly version?: number;
  /** The ids of the tour steps and tips that the user has seen. */
  readonly hintsSeen?: readonly string[];
}

export interface BrowserEngineStatus {
  readonly kind: "engine" | "unavailable";
  readonly installable?: boolean;
  readonly installing?: boolean;
  readonly installError?: string;
  readonly reason?: string;
}

/** Prices per million tokens, in the workspace's currency. The cached price defaults to the input price. */
export interface ModelPrice {
  readonly inputPerMillion: number;
  readonly outputPerMillion: number;
  readonly cachedInputPerMillion?: number;
}
