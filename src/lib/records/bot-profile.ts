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
  /** The section of the settings panel where the user can do the step. */
  readonly section: string;
}

export interface SoulDocument {
  readonly soul: string;
  readonly revision: string;
  readonly bytes: number;
  readonly limit: number;
  readonly file: string;
  /** Whether the mirrored file differs from `soul`. If so, `fileText` is the file's content. */
  readonly drift: boolean;
  readonly fileText?: string;
}

export interface SystemPromptPreview {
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
  /** Who made the change; "you" for the user. */
  readonly actor: string;
  readonly via: string;
  /** The changed field; "soul" for the standing instructions. */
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
  /** The feature's maturity: "experimental", "beta" or "stable". The platform may add others. */
  readonly stability: string;
  readonly enabled: boolean;
  /** Whether `enabled` was set for this bot and is not the default. */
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
  /** Where the value in effect comes from; "mine" for the user's personal value. */
  readonly source: string | undefined;
  readonly configured: boolean | undefined;
  readonly system: boolean | undefined;
  readonly readonly: boolean | undefined;
  readonly canManageShared: boolean | undefined;
  readonly strategy: string | undefined;
  readonly consumer: string | undefined;
  /** Whether the bot's computer receives the secret; "available" if so. */
  readonly delivery: string | undefined;
  readonly blockedReason: string | null;
  readonly updatedAt: string | undefined;
}
