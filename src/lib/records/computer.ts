/** Where a thread runs. "auto" lets the bot's engine decide; "off" gives it no computer. */
export type ComputerPlace = "cloud" | "vm" | "local" | "browser" | "auto" | "off";

/** Where the user chose to run a thread. The default is the cloud. */
export type ExecutionTarget = { readonly target: "cloud"; readonly setAt?: number } | ComputerExecution;

export interface ComputerExecution {
  readonly target: "computer";
  readonly deviceId: string;
  readonly deviceName: string;
  /** The working directory. Missing until the user chooses one; nothing can be sent before that. */
  readonly workingDirectory?: string;
  readonly additionalFolders?: readonly string[];
  readonly setAt?: number;
}

/** A pending request to use the user's own computer. */
export interface ComputerAsk {
  readonly id: string;
  /** The bot's id. Both the id and the name are empty if the bot is unknown. */
  readonly botId: string;
  readonly botName: string;
  /** The requested access: "filesystem", "shell", "zoravar", or a capability added by a newer worker. */
  readonly capability: string;
  /** The lines that the dialog lists: the requested folders or, if there are none, `commands`. */
  readonly targets: readonly string[];
  /** The command lines that the bot wants to run. */
  readonly commands: readonly string[];
  /** Whether the window had the focus when the request arrived. If not, the user may be typing in another program. */
  readonly wasWindowActive: boolean;
}

/** Whether the user has taken control of a bot's computer, and what the bot needs help with. */
export interface ComputerControlState {
  readonly held: boolean;
  readonly helpReason: string | null;
}

export type ComputerState = "running" | "waking" | "stopped";

export const COMPUTER_ACTIONS = ["stop", "restart", "wake"] as const;

export type ComputerAction = (typeof COMPUTER_ACTIONS)[number];

/** A thread's cloud computer that is being billed. */
export interface RunningComputer {
  readonly botId: string;
  readonly botName: string;
  readonly threadId: string;
  readonly threadName: string;
  /** The platform's status: "running", "provisioning", "queued" or "branching". */
  readonly status: string;
  readonly since: number | null;
}

/** A pseudo-terminal on a thread's computer. */
export interface TerminalPty {
  readonly ptyId: string;
  readonly threadId: string;
  /** The URL of the terminal's WebSocket. It contains the user's token: never log it. */
  readonly wsUrl: string;
  readonly cwd: string;
}
