import { parseRecipe, RECIPE_COLORS, RECIPE_FORMAT, type Recipe } from "@shared/recipes/recipe";
import type { RoomResponder } from "@shared/rooms/responders";
import { withoutAboutYou } from "@/lib/onboarding/about-you";
import type { Bot } from "@/lib/records/bot";
import { cloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { HttpError } from "../../router/responses";
import { isStarterDescription } from "../bots/agent";
import { botIdOf } from "../bots/bot-record";
import { ensureBotsLoaded } from "../bots/load-bots";
import { refreshBotAgent } from "../bots/refresh-agent";
import { listBots } from "../bots/registry";
import { serializeAllRooms } from "../group-chats/manage-group-chats";
import { readBotPrefs } from "../preferences/bot-preferences";
import { describedTitle } from "../serialize/derived-title";
import { serializeBot } from "../serialize/serialize-bot";
import { snapshotCloudRooms, type TeamRoom } from "./recipe-rooms";

const MAX_BOTS = 12;
const MAX_ROOMS = 6;
const MAX_INSTRUCTIONS = 24_000;

export interface RecipeDocument {
  readonly format: typeof RECIPE_FORMAT;
  readonly version: 1;
  readonly package: Recipe;
}

interface ExportedTeam extends RecipeDocument {
  /** Whether bots, rooms or the end of a bot's instructions were left out because a recipe can't hold more. */
  readonly isShortened: boolean;
}

/** Exports the bots and rooms of a team as a recipe. */
export async function exportTeam(section: string, madeBy: string): Promise<ExportedTeam> {
  await ensureBotsLoaded();
  const members = listBots().filter((bot) => {
    const { hidden, section: team } = readBotPrefs(botIdOf(bot));
    return !hidden && team?.trim() === section;
  });
  // Load the agents first: another window or person may have changed the instructions since they were last loaded.
  await Promise.all(members.map(refreshBotAgent));
  const rooms: readonly TeamRoom[] = serializeAllRooms().filter((room) => !room.dm && room.section === section);
  const cloudRooms = cloudRoomsEnabled() ? await snapshotCloudRooms(members.map(botIdOf)) : [];
  // Leave out a title that was derived from the bot's model, and the default description. The new bot's instructions
  // would present them as its job.
  const bots = members.map((bot) => {
    const shown = serializeBot(bot);
    const title = readBotPrefs(botIdOf(bot)).title ?? describedTitle(bot) ?? "";
    return { ...shown, title, description: isStarterDescription(shown.description) ? "" : shown.description };
  });
  try {
    return exportTeamRecipe(section, bots, [...rooms, ...cloudRooms], madeBy);
  } catch (error) {
    throw error instanceof Error ? new HttpError(error.message) : error;
  }
}

/** Converts a team to a recipe. Throws a user-facing error if that is not possible. */
export function exportTeamRecipe(
  teamName: string,
  teamBots: readonly Bot[],
  rooms: readonly TeamRoom[],
  madeBy: string,
): ExportedTeam {
  const bots = teamBots.slice(0, MAX_BOTS);
  if (bots.length === 0) throw new Error("This team has no bots to share.");
  const keys = keysFor(bots);
  const sharedRooms = rooms
    .map((room) => ({ ...room, members: room.memberIds.flatMap((id) => keys.get(id) ?? []) }))
    .filter(({ members }) => members.length > 0);
  const document = {
    format: RECIPE_FORMAT,
    version: 1,
    package: {
      id: recipeKey(teamName),
      name: trimAndTruncate(teamName, 100) ?? "My team",
      tagline: `A team of ${bots.length} ${bots.length === 1 ? "bot" : "bots"}, shared from Orvane Zoravar.`,
      author: { name: trimAndTruncate(madeBy, 100) ?? "An Orvane user" },
      agents: bots.map((bot) => ({
        key: keys.get(bot.id),
        name: bot.name.slice(0, 100),
        title: trimAndTruncate(bot.title, 200),
        description: trimAndTruncate(bot.description, 4000),
        soul: trimAndTruncate(sharedInstructions(bot), MAX_INSTRUCTIONS),
        appearance: {
          color: RECIPE_COLORS.find((color) => color === bot.color),
          mascotBody: bot.mascotBody || undefined,
          mascotExpression: trimAndTruncate(bot.mascotExpression, 40),
        },
      })),
      chiefOfStaff: keys.get(bots.find(({ chiefOfStaff }) => chiefOfStaff)?.id ?? ""),
      rooms: sharedRooms.slice(0, MAX_ROOMS).map(({ name, members, bulletin, defaultResponder }, index) => ({
        key: `${recipeKey(name)}-${index + 1}`.slice(0, 64),
        name: trimAndTruncate(name, 100) ?? `Group ${index + 1}`,
        members,
        bulletin: trimAndTruncate(bulletin, 12_000),
        defaultResponder: recipeResponder(defaultResponder, members, keys),
      })),
    },
  } as const;
  const isShortened =
    teamBots.length > MAX_BOTS ||
    sharedRooms.length > MAX_ROOMS ||
    bots.some((bot) => sharedInstructions(bot).trim().length > MAX_INSTRUCTIONS);
  return { ...document, package: parseRecipe(document), isShortened };
}

/** Removes what the bot has learned about this user, which is private and would be false for the next user. */
function sharedInstructions({ soul = "" }: Bot): string {
  return withoutAboutYou(soul) ?? soul;
}

/** If the room's lead is not among the exported members, the first of them replaces it, as in the room itself. */
function recipeResponder(chosen: RoomResponder, members: readonly string[], keys: ReadonlyMap<string, string>) {
  if (chosen.kind !== "member") return chosen;
  const lead = keys.get(chosen.botId);
  return { kind: "agent", agent: lead && members.includes(lead) ? lead : members[0] };
}

/** Assigns each bot a unique recipe key, by bot id. */
function keysFor(bots: readonly Bot[]): ReadonlyMap<string, string> {
  const taken = new Set<string>();
  return new Map(
    bots.map(({ id, name }) => {
      const base = recipeKey(name);
      let key = base;
      for (let number = 2; taken.has(key); number++) key = `${base}-${number}`;
      taken.add(key);
      return [id, key];
    }),
  );
}

/** Converts a name to a recipe key or slug. */
export function recipeKey(name: string): string {
  const trimDashes = (text: string) => text.replace(/^-+|-+$/g, "");
  const words = trimDashes(name.toLowerCase().replace(/[^a-z0-9]+/g, "-"));
  return trimDashes(words.slice(0, 48)) || "bot";
}

/** Trims and truncates a text. Returns undefined if it is missing or blank. */
function trimAndTruncate(text: string | null | undefined, maximum: number): string | undefined {
  return text?.trim().slice(0, maximum) || undefined;
}
