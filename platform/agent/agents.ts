import type { RuntimeMessage } from "@shared/runtime/messages";
import type { RuntimeRoutes } from "../computer/computer";

/** What the platform tells an agent about the bot it works for; asked anew for every turn. */
export interface AgentSettings {
  readonly botName: string;
  /** The bot's instructions. */
  readonly instructions: string;
  readonly agentName: string;
  readonly model: string;
  /** Whether pages that the bot shows may reach the thread. */
  readonly showsPages: boolean;
  /** The other bots of the same person, for handing work over. */
  readonly colleagues: readonly { readonly name: string; readonly hand: (text: string) => Promise<void> }[];
}

/** A conversation to be opened on a computer. */
export interface NewConversation {
  readonly computerId: string;
  readonly settings: () => AgentSettings;
  /** Called when the conversation has found its title. */
  readonly onTitle: (title: string) => void;
}

/** The agents of all computers: their conversations, kept on disk, and what they answer on the runtime's address. */
export interface Agents {
  /** Opens a conversation, or takes one up again after a restart, and answers its runtime session id. */
  open(sessionID: string | undefined, conversation: NewConversation): string;
  /** Sends a message as the person would; used for a session's `initial_prompt`. */
  prompt(sessionID: string, text: string): void;
  isWorking(sessionID: string): boolean;
  /** The conversation, oldest first, also while the computer sleeps. */
  history(sessionID: string): readonly RuntimeMessage[];
  remove(sessionID: string): void;
  readonly routes: RuntimeRoutes;
  stop(): Promise<void> | void;
}
