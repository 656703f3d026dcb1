/** The responses of the routes that describe one bot: `/api/bots/:id/overview`, `soul`, `history` and so on. */

export interface BotOverview {
  readonly who: { readonly name: string; readonly title: string; readonly blurb: string; readonly soulLead: string };
  readonly does: readonly string[];
  readonly reaches: readonly string[];
  readonly wont: readonly string[];
  readonly recent: readonly { readonly at: number; readonly summary: string }[];
  readonly setup: readonly SetupStep[];
}

export interface SetupStep {
  readonly id: string;
  readonly label: string;
  readonly done: boolean;
  /** The section of the settings panel in which the step is done. */
  readonly section: string;
}

export interface SoulDocument {
  readonly soul: string;
  readonly revision: string;
  readonly bytes: number;
  readonly limit: number;
  readonly file: string;
  /** True if the mirrored file differs from `soul`; `fileText` is then its content. */
  readonly drift: boolean;
  readonly fileText?: string;
}

export interface SystemPrompt {
  readonly sections: readonly {
    readonly id: string;
    readonly label: string;
    readonly text: string;
    readonly bytes: number;
  }[];
  readonly totalBytes: number;
  readonly approxTokens: number;
  readonly note: string;
}

export interface SettingsHistoryRow {
  readonly id: string;
  readonly at: number;
  /** "you" for the user. */
  readonly actor: string;
  readonly via: string;
  /** What changed; "soul" for the standing instructions. */
  readonly field: string;
  readonly summary: string;
  readonly canRestore: boolean;
  readonly restoreUnavailableReason?: string | undefined;
  readonly before?: string | undefined;
  readonly after?: string | undefined;
}

export interface SettingsHistory {
  readonly rows: readonly SettingsHistoryRow[];
  readonly revision: string;
}

export interface BotFeature {
  readonly key: string;
  readonly name: string;
  readonly description: string;
  /** "experimental", "beta" or "stable"; the platform may add others. */
  readonly stability: string;
  readonly enabled: boolean;
  /** True if `enabled` was set for this bot and is not the default. */
  readonly overridden: boolean;
  readonly available: boolean;
}

export interface WorkspaceCommit {
  readonly sha: string;
  readonly short: string;
  readonly subject: string;
  readonly authorName: string | null;
  readonly authoredAt: string | null;
  readonly byAgent: boolean;
}

/** A secret's name and state. Its value never reaches the app. */
export interface BotSecret {
  readonly identifier: string | undefined;
  readonly name: string;
  /** "mine" if the user's personal value is in effect. */
  readonly source: string | undefined;
  readonly configured: boolean | undefined;
  readonly system: boolean | undefined;
  readonly readonly: boolean | undefined;
  readonly canManageShared: boolean | undefined;
  readonly strategy: string | undefined;
  readonly consumer: string | undefined;
  /** "available" if the bot's computer receives it. */
  readonly delivery: string | undefined;
  readonly blockedReason: string | null;
  readonly updatedAt: string | undefined;
}
