import type { RuntimeMessage, RuntimeMessageInfo } from "../../shared/runtime/messages";
import type { BotConnectors } from "../connectors/bot-connectors";
import type { InstalledItem } from "../marketplace/install";
import type { CatalogSkill } from "../skills/catalog";
import type { SkillLibrary } from "../skills/skill-library";

export interface Profile {
  readonly blurb: string;
  readonly instructions: string;
}

/**
 * The settings of the bot that an agent works for. They are read again for every turn. Only the profile is kept current
 * during a turn, because it may change while the agent waits for an answer.
 */
export interface AgentSettings extends Profile {
  readonly botName: string;
  /** Replaces the bot's profile. Returns the previous one. */
  readonly changeProfile: (profile: Profile) => Profile;
  /** The enabled skills of the catalogue. */
  readonly skills: readonly CatalogSkill[];
  readonly routines: BotRoutines;
  readonly connectors: BotConnectors;
  /** Installs a marketplace item into the thread's workspace. */
  readonly installItem: (itemId: string) => Promise<InstalledItem>;
  /** Publishes a folder of the thread's workspace as a site. Resolves to its URL. */
  readonly deployFolder: (folder: string) => Promise<string>;
  /** The skill library of the thread's owner. */
  readonly skillLibrary: SkillLibrary;
  readonly agentName: string;
  /** The model id with its provider prefix, such as "zendrel/swift". */
  readonly model: string;
  /** The models that a prompt may request, by an id in the format of `model`. If absent, any model is accepted. */
  readonly models?: ReadonlyMap<string, ModelSettings>;
  /** Whether the bot may show live pages in the thread. */
  readonly showsPages: boolean;
  /**
   * The user's other bots, to which the agent can hand over work. The text passed to `handOver` must include the
   * sender's name.
   */
  readonly colleagues: readonly { readonly name: string; readonly handOver: (text: string) => Promise<void> }[];
}

/** A bot and the user in whose thread it works. */
export interface BotAtWork {
  readonly projectId: string;
  readonly ownerId: string;
  readonly agentName: string;
  /** The thread in which the routines that the bot creates run. Undefined if each run needs a thread of its own. */
  readonly resultsThreadId?: string | undefined;
}

/** A bot's access to its own routines and webhooks. Times are in milliseconds. */
export interface BotRoutines {
  list(): readonly RoutineSummary[];
  /**
   * Creates a routine, or a webhook if there is no schedule. Throws an error for the user if the schedule is invalid.
   */
  create(routine: NewRoutine): { readonly slug: string; readonly address?: string | undefined };
  /** Deletes a routine or webhook that the bot itself created. */
  remove(slug: string): void;
}

interface NewRoutine {
  readonly name: string;
  readonly prompt?: string | undefined;
  readonly cron?: string | undefined;
  readonly inMinutes?: number | undefined;
}

export interface RoutineSummary {
  readonly name: string;
  readonly nextRunAt: number | null;
  readonly lastRun: { readonly startedAt: number; readonly status: string; readonly error: string | null } | null;
}

export interface ModelSettings {
  /** The price per token. A model without a price is free. */
  readonly price?: TokenPrice;
  readonly effort?: string;
}

/** US dollars per million tokens. */
export interface TokenPrice {
  readonly input: number;
  readonly output: number;
}

/** Synchronises a turn's computer with the files that outlive it. None of these methods rejects. */
export interface TurnWorkspace {
  /** Updates the bot's memory and installed skills on the computer. */
  prepare(): Promise<void>;
  /**
   * Call this before a tool runs. Commits earlier changes, so that they are not attributed to this turn, unless there
   * are too many to wait for.
   */
  beforeTool(): Promise<void>;
  /** Commits the turn's changes in the background. */
  finish(subject: string): void;
}

export interface ConversationOptions {
  readonly computerId: string;
  readonly settings: () => AgentSettings;
  /** Called once per turn. */
  readonly workspace: () => TurnWorkspace;
  /** Called with a title derived from the first message, also if that message was edited. */
  readonly onTitle: (title: string) => void;
  /** Called for each completed reply, because its cost is not known earlier. */
  readonly onReply: (reply: RuntimeMessageInfo) => void;
  /** Called when a turn has ended normally or with an error, but not when it was stopped. */
  readonly onTurnEnd: () => void;
  /** Called with the messages hidden by a revert, before the next prompt deletes them. */
  readonly onRevert: (hidden: readonly RuntimeMessage[]) => void;
}
