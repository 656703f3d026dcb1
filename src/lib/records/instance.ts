/** An agent engine: the program that runs a bot's turns. This app's backend lists one, the platform's own. */
export interface EngineInstance {
  readonly instanceId: string;
  readonly driverKind: string;
  readonly displayName: string;
  /** Missing for the usual picture of the engine's kind. */
  readonly icon?: EngineIcon;
  /** "custom" runs models that the person supplies and needs no sign-in. */
  readonly access: "subscription" | "custom";
  readonly snapshot: EngineSnapshot;
  readonly models: { readonly default: string; readonly options: readonly ModelOption[] };
  readonly capabilities: EngineCapabilities;
  /** Without it, the engine can be neither installed nor signed in from here. */
  readonly install?: EngineInstall;
  readonly authentication?: { readonly method: string; readonly signOut?: boolean };
  readonly claudeAccount?: ClaudeAccount;
  /** The program chosen for the engine, the usual one, and those found on the host. */
  readonly cli?: string;
  readonly cliDefault?: string;
  readonly cliCandidates?: readonly string[];
  /** The person's organisation manages the engine. */
  readonly readOnly?: boolean;
}

export type EngineIcon =
  { readonly kind: "preset"; readonly preset: string } | { readonly kind: "custom"; readonly dataUrl: string };

/** The engine's condition when it was last looked at. */
export interface EngineSnapshot {
  /** "available" when the engine can run; anything else when it cannot. */
  readonly state: string;
  readonly reason?: string;
  /** False when it is signed out; missing when the engine does not tell. */
  readonly authenticated?: boolean;
  readonly version?: string;
  /** "subscription", "metered" or another word. */
  readonly billing?: string;
  readonly account?: { readonly email?: string; readonly organization?: string; readonly method?: string };
  readonly update?: { readonly title: string; readonly message: string; readonly command?: string };
  readonly warning?: { readonly title: string; readonly message: string };
}

export interface ModelOption {
  readonly id: string;
  readonly label: string;
  readonly provider?: string;
  /** The effort levels that the model knows. */
  readonly effort?: readonly string[];
  /** US dollars for a million tokens of output. */
  readonly outputPerM?: number;
  /** A model that the person runs; `loaded` while it is in memory. */
  readonly custom?: boolean;
  readonly loaded?: boolean;
  readonly variants?: readonly ModelVariant[];
}

export interface ModelVariant {
  readonly id: string;
  readonly label: string;
}

export interface EngineCapabilities {
  readonly images?: boolean;
  readonly computerMcp?: boolean;
  readonly localComputerMcp?: boolean;
  readonly agentsMcp?: boolean;
  readonly composioMcp?: boolean;
  readonly browserMcp?: boolean;
  /** Messages wait in a queue while a turn runs. */
  readonly queueing?: boolean;
  readonly approvalReview?: boolean;
  /** The engine offers variants of a model instead of effort levels. */
  readonly modelVariants?: boolean;
  readonly effortLevels?: readonly string[];
}

export interface EngineInstall {
  readonly command?: Readonly<Partial<Record<"darwin" | "win32" | "linux", string>>>;
  readonly signInCommand?: string;
  /** The backend's host installs and updates the program by itself. */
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
