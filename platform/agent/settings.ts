import type { RuntimeMessageInfo } from "../../shared/runtime/messages";

/** The settings of the bot that an agent works for; read again for every turn. */
export interface AgentSettings {
  readonly botName: string;
  readonly instructions: string;
  readonly agentName: string;
  /** Includes the provider prefix, like "zendrel/swift". */
  readonly model: string;
  /** The models that a prompt may request, by an id in the format of `model`. If absent, any model is accepted. */
  readonly models?: ReadonlyMap<string, ModelSettings>;
  /** Whether the bot may show live pages in the thread. */
  readonly showsPages: boolean;
  /** The user's other bots, for handing over work. The text passed to `hand` must already name the sender. */
  readonly colleagues: readonly { readonly name: string; readonly hand: (text: string) => Promise<void> }[];
}

export interface ModelSettings {
  /** A model without a price costs nothing. */
  readonly price?: TokenPrice;
  readonly effort?: string;
}

/** US dollars per million tokens. */
export interface TokenPrice {
  readonly input: number;
  readonly output: number;
}

export interface NewConversation {
  readonly computerId: string;
  readonly settings: () => AgentSettings;
  /** Called once, when a title has been derived from the first message. */
  readonly onTitle: (title: string) => void;
  /** Called for each completed reply; only then is its cost known. */
  readonly onReply: (reply: RuntimeMessageInfo) => void;
}
