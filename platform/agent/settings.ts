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
 * The settings of the bot that an agent works for; read again for every turn. Only the profile is always current, because
 * the bot may change it after a question that the user takes long to answer.
 */
export interface AgentSettings extends Profile {
  readonly botName: string;
  /** Returns the profile that it replaced. */
  readonly changeProfile: (profile: Profile) => Profile;
  /** The skills of the catalogue that are switched on. */
  readonly skills: readonly CatalogSkill[];
  readonly routines: BotRoutines;
  readonly connectors: BotConnectors;
  /** Installs an item of the marketplace into the thread's workspace. */
  readonly installItem: (itemId: string) => Promise<InstalledItem>;
  /** Publishes a folder of the thread's workspace as a site, and returns its address. */
  readonly deployFolder: (folder: string) => Promise<string>;
  /** The library of the thread's owner. */
  readonly skillLibrary: SkillLibrary;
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

/** A bot, and the user whose thread it works in. */
export interface BotAtWork {
  readonly projectId: string;
  readonly ownerId: string;
  readonly agentName: string;
}

/** A bot's access to its own routines and webhooks. Times are in milliseconds. */
export interface BotRoutines {
  list(): readonly RoutineSummary[];
  /** Throws an error for the user if the schedule is invalid. Without a schedule it creates a webhook. */
  create(routine: NewRoutine): { readonly slug: string; readonly address?: string | undefined };
  /** Removes only what the bot has created itself. */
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
  /** A model without a price costs nothing. */
  readonly price?: TokenPrice;
  readonly effort?: string;
}

/** US dollars per million tokens. */
export interface TokenPrice {
  readonly input: number;
  readonly output: number;
}

/** Connects one turn with the files that outlive its computer. None of these calls fails. */
export interface TurnWorkspace {
  /** Brings the bot's memory and installed skills up to date. */
  prepare(): Promise<void>;
  /** Resolves once earlier changes are committed, so that they do not count as this turn's. */
  beforeTool(): Promise<void>;
  /** Commits the turn's changes in the background. */
  finish(subject: string): void;
}

export interface ConversationOptions {
  readonly computerId: string;
  readonly settings: () => AgentSettings;
  /** Called once for each turn. */
  readonly workspace: () => TurnWorkspace;
  /** Called once, when a title has been derived from the first message. */
  readonly onTitle: (title: string) => void;
  /** Called for each completed reply; only then is its cost known. */
  readonly onReply: (reply: RuntimeMessageInfo) => void;
  /** Called when a turn has ended by itself, also with an error, but not when it was stopped. */
  readonly onTurnEnd: () => void;
  /** Called with the messages that a revert hides, before the next prompt deletes them. */
  readonly onRevert: (hidden: readonly RuntimeMessage[]) => void;
}
