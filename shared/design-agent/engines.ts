/** An engine that can work on a design. */
export interface DesignEngineInfo {
  readonly id: string;
  readonly label: string;
  readonly detail?: string;
  readonly models: readonly DesignEngineModel[];
  /** Whether the engine can work without asking the user for permission. */
  readonly canAuto?: boolean;
}

export interface DesignEngineModel {
  readonly id: string;
  readonly label: string;
  readonly detail?: string;
  readonly isDefault?: boolean;
  readonly thinking?: readonly ThinkingLevel[];
  readonly defaultThinking?: string | null;
}

export interface ThinkingLevel {
  readonly id: string;
  readonly label: string;
}

/** The engine id of the command-line agent that is installed on this computer. */
export const CLI_AGENT = "claude-cli";
