/** An agent engine: the program that runs a bot's turns. The in-page backend lists only the platform's engine. */
export interface EngineInstance {
  readonly instanceId: string;
  readonly driverKind: string;
  readonly displayName: string;
  /** The engine's custom icon. If missing, the icon of its kind is used. */
  readonly icon?: EngineIcon;
  /** How the engine gets its models: "custom" means user-supplied models and no sign-in. */
  readonly access: "subscription" | "custom";
  readonly snapshot: EngineSnapshot;
  readonly models: { readonly default: string; readonly options: readonly ModelOption[] };
  readonly capabilities: EngineCapabilities;
  /** How to install the engine and sign in to it. If missing, the app offers neither. */
  readonly install?: EngineInstall;
  readonly authentication?: { readonly method: string; readonly signOut?: boolean };
  readonly claudeAccount?: ClaudeAccount;
  /**
   * `cli` is the selected executable, `cliDefault` the default one, and `cliCandidates` are those found on the host.
   */
  readonly cli?: string;
  readonly cliDefault?: string;
  readonly cliCandidates?: readonly string[];
  /** True if the user's organisation manages the engine. */
  readonly readOnly?: boolean;
}

export type EngineIcon =
  { readonly kind: "preset"; readonly preset: string } | { readonly kind: "custom"; readonly dataUrl: string };

/** The engine's status at the last check. */
export interface EngineSnapshot {
  /** "available" if the engine can run; any other value means that it cannot. */
  readonly state: string;
  readonly reason?: string;
  /** Whether the user is signed in; missing if the engine does not report it. */
  readonly authenticated?: boolean;
  readonly version?: string;
  /**
   * Who pays for the engine: "credits" (the Orvane balance), "subscription", "metered" (the user's API key) or unknown.
   */
  readonly billing?: string;
  readonly account?: { readonly email?: string; readonly organization?: string; readonly method?: string };
  readonly update?: { readonly title: string; readonly message: string; readonly command?: string };
  readonly warning?: { readonly title: string; readonly message: string };
}

export interface ModelOption {
  readonly id: string;
  readonly label: string;
  readonly provider?: string;
  /** The reasoning effort levels that the model supports. */
  readonly effort?: readonly string[];
  /** The price in US dollars per million output tokens. */
  readonly outputPerM?: number;
  /** A model that the user hosts; `loaded` is true while it is in memory. */
  readonly custom?: boolean;
  readonly loaded?: boolean;
  readonly variants?: readonly ModelVariant[];
}

export interface ModelVariant {
  readonly id: string;
  readonly label: string;
}

interface EngineCapabilities {
  readonly images?: boolean;
  readonly computerMcp?: boolean;
  readonly localComputerMcp?: boolean;
  readonly agentsMcp?: boolean;
  readonly composioMcp?: boolean;
  readonly browserMcp?: boolean;
  /** Whether new messages are queued while a turn is running. */
  readonly queueing?: boolean;
  readonly approvalReview?: boolean;
  /** Whether the engine offers variants of a model instead of effort levels. */
  readonly modelVariants?: boolean;
  readonly effortLevels?: readonly string[];
}

export interface EngineInstall {
  readonly command?: Readonly<Partial<Record<"darwin" | "win32" | "linux", string>>>;
  readonly signInCommand?: string;
  /** Whether the backend's host installs and updates the program itself. */
  readonly server?: boolean;
  readonly managed?: { readonly label: string; readonly downloadBytes: number };
  readonly needsNode?: boolean;
  readonly docsUrl?: string;
}

export interface ClaudeAccount {
  readonly configDir?: string;
  readonly isDefault?: boolean;
  readonly signInShell?: string;
  readonly signInCommand?: string;
}

/** The models that one bot may use. */
export interface BotModels {
  readonly models: { readonly default: string | null; readonly options: readonly ModelOption[] };
  /** Whether Claude subscription models can run in a thread, which requires all three conditions. */
  readonly claude: {
    readonly connected: boolean;
    /** Whether the signed-in user started the thread. */
    readonly ownSession: boolean;
    /** Whether the thread's session is signed in to Claude; null if that was not checked. */
    readonly signedIn: boolean | null;
  };
}

/** The model variants that a running session offers, and the id of the current one. */
export interface ReportedVariants {
  readonly options: readonly ModelVariant[];
  readonly currentValue?: string;
}
