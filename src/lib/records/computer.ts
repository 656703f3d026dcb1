/** Where a thread works. "auto" lets the bot's engine decide, "off" gives it no computer. */
export type ComputerPlace = "cloud" | "vm" | "local" | "browser" | "auto" | "off";

/** The place that the person chose for a thread. A thread without one works in the cloud. */
export type ExecutionTarget = { readonly target: "cloud"; readonly setAt?: number } | ComputerExecution;

export interface ComputerExecution {
  readonly target: "computer";
  readonly deviceId: string;
  readonly deviceName: string;
  /** Missing until a folder is chosen; nothing can be sent before that. */
  readonly workingDirectory?: string;
  readonly additionalFolders?: readonly string[];
  readonly setAt?: number;
}

/** A request to use the person's own computer that waits for an answer. */
export interface ComputerAsk {
  readonly id: string;
  /** Empty when the bot is not known. */
  readonly botId: string;
  readonly botName: string;
  /** "filesystem", "shell", "zoravar" or a capability that a newer worker names. */
  readonly capability: string;
  /** Folders, or else command lines. */
  readonly targets: readonly string[];
  /** What the bot wants to do, in words that follow "wants to". */
  readonly what: string;
}

/** Whether the person holds a bot's computer, and what the bot needs help with. */
export interface ComputerControlState {
  readonly held: boolean;
  readonly helpReason: string | null;
}
