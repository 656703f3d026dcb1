import { ignored } from "@shared/errors/ignored";
import { type Recipe, type RecipeAgent, type RecipeRoutine, recipeLook } from "@shared/recipes/recipe";
import { uniqueName } from "@/lib/names/unique-name";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { Routine } from "@/lib/records/routine";
import { cloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { callLocalRoute, createByLocalRoute } from "../../router/call-local-route";
import { HttpError } from "../../router/responses";
import { loadBotAgent } from "../bots/agent";
import { ensureBotsLoaded } from "../bots/load-bots";
import { listBots, requireBot } from "../bots/registry";
import { emitTeamsFrame, removeStoredTeam, teamNames } from "../teams/teams";
import { recipeBotInstructions } from "./recipe-instructions";
import { type CreatedCloudRoom, importRecipeRooms, type RecipeBots } from "./recipe-rooms";
import { recipeSchedule } from "./recipe-schedule";

export const INSTRUCTIONS_SAVE_TRIES = 3;
export const INSTRUCTIONS_RETRY_MS = 2000;
const TEAM_NAME_MAX = 60;

export interface RecipeImport {
  readonly name: string;
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  readonly routines: readonly Routine[];
  readonly cloudRooms: readonly CreatedCloudRoom[];
  /** The names of rooms that could not be created for the new bots. */
  readonly skippedRooms: readonly string[];
}

/** The records that an import has created so far, for the rollback. */
interface Created {
  readonly bots: Map<string, string>;
  readonly groups: Group[];
  readonly routines: Routine[];
  readonly cloudRooms: CreatedCloudRoom[];
}

/**
 * Adds the recipe's team to the existing bots, using the app's own routes. If a step fails, removes everything that was
 * created. It then throws the step's error, or one that names the bots that could not be removed.
 */
export async function importRecipe(recipe: Recipe, pauseMs = INSTRUCTIONS_RETRY_MS): Promise<RecipeImport> {
  await ensureBotsLoaded();
  const section = uniqueName(recipe.name, lowerCaseSet(teamNames()), TEAM_NAME_MAX);
  const takenNames = lowerCaseSet(listBots().map(({ project }) => project.name));
  const names = new Map(recipe.agents.map(({ key, name }) => [key, uniqueName(name, takenNames)]));
  const created: Created = { bots: new Map(), groups: [], routines: [], cloudRooms: [] };
  try {
    await createBots(recipe, { section, names, pauseMs }, created);
    const bots: RecipeBots = { ids: created.bots, names };
    const skippedRooms = await createRooms(recipe, section, bots, created);
    for (const routine of recipe.routines ?? []) created.routines.push(await createRoutine(routine, created.bots));
    const responses = await Promise.all(
      recipe.agents.map(({ key }) => callLocalRoute<{ bot: Bot }>("GET", botPath(created.bots.get(key)))),
    );
    const { groups, routines, cloudRooms } = created;
    logImport(recipe, routines.length, cloudRooms.length, skippedRooms.length);
    return { name: recipe.name, bots: responses.map(({ bot }) => bot), groups, routines, cloudRooms, skippedRooms };
  } catch (error) {
    console.warn(`[orvane recipes] import of ${recipe.id} failed; rolling back`);
    const left = await rollBack(created, section);
    if (left.length === 0) throw error;
    const bots = left.map((key) => names.get(key)).join(", ");
    throw new HttpError(
      `The team could not be added, and these new bots could not be removed: ${bots}. Delete them before you try again.`,
      502,
    );
  }
}

interface BotPlan {
  readonly section: string;
  readonly names: ReadonlyMap<string, string>;
  readonly pauseMs: number;
}

/** Creates all bots. It waits for each of them even after a failure, so that the rollback knows them all. */
async function createBots(recipe: Recipe, plan: BotPlan, created: Created): Promise<void> {
  const outcomes = await Promise.allSettled(recipe.agents.map((agent) => createBot(recipe, agent, plan, created)));
  const failure = outcomes.find((outcome) => outcome.status === "rejected");
  if (failure) throw failure.reason;
}

async function createBot(recipe: Recipe, agent: RecipeAgent, plan: BotPlan, created: Created): Promise<void> {
  const { section, names, pauseMs } = plan;
  const { key, title, description, appearance } = agent;
  const name = names.get(key) ?? agent.name;
  // The long description becomes part of the instructions.
  const profile = { name, title, description: title || description };
  const { bot } = await createByLocalRoute<{ bot: Bot }>("/api/bots", profile);
  created.bots.set(key, bot.id);
  const look = { ...appearance, ...recipeLook(appearance ?? {}, recipe.agents.indexOf(agent)) };
  await callLocalRoute("PATCH", botPath(bot.id), { section, ...(title && { title }), ...look });
  await writeRecipeProfile(
    bot.id,
    profile,
    (existing) => recipeBotInstructions(recipe, agent, names, existing),
    pauseMs,
  );
}

/**
 * Writes a new bot's instructions, and its description, which the other members of the team see instead of its title.
 * Its configuration may not be writable immediately, so this retries.
 */
async function writeRecipeProfile(
  botId: string,
  { name, description }: { readonly name: string; readonly description: string | undefined },
  build: (existing: string) => string,
  pauseMs: number,
): Promise<void> {
  let sent: string | undefined;
  for (let tryRequest = 1; tryRequest <= INSTRUCTIONS_SAVE_TRIES; tryRequest++) {
    const bot = requireBot(botId);
    if (tryRequest > 1) {
      await new Promise((resolve) => setTimeout(resolve, pauseMs));
      bot.agent = null;
    }
    try {
      const { prompt } = await loadBotAgent(bot);
      if (prompt === sent) return; // the instructions were saved, only the response was lost
      sent = build(prompt);
      await callLocalRoute("PATCH", botPath(botId), { soul: sent, description });
      if (bot.agent?.prompt === sent) return;
    } catch {
      // Retry if the configuration cannot be read or written yet.
    }
  }
  throw new Error(
    `Couldn't save ${name}'s recipe instructions on Orvane, so nothing was added. Try again in a moment.`,
  );
}

/** Creates the recipe's rooms. Returns the names of those that were skipped. */
async function createRooms(
  recipe: Recipe,
  section: string,
  bots: RecipeBots,
  created: Created,
): Promise<readonly string[]> {
  if (!recipe.rooms?.length) return [];
  if (cloudRoomsEnabled()) return importRecipeRooms(recipe, bots, created.cloudRooms);
  for (const { name, members, bulletin = "", defaultResponder: wanted } of recipe.rooms) {
    const defaultResponder =
      wanted?.kind === "agent"
        ? { kind: "member", botId: bots.ids.get(wanted.agent) }
        : (wanted ?? { kind: "mentions" });
    const { group } = await createByLocalRoute<{ group: Group }>("/api/groups", {
      name,
      memberIds: members.map((key) => bots.ids.get(key)),
      section,
      setup: { bulletin, defaultResponder },
    });
    created.groups.push(group);
  }
  return [];
}

async function createRoutine(routine: RecipeRoutine, botIds: ReadonlyMap<string, string>): Promise<Routine> {
  const { name, prompt, durationMinutes, agent } = routine;
  const response = await createByLocalRoute<{ routine: Routine }>("/api/routines", {
    botId: botIds.get(agent),
    name,
    prompt,
    schedule: recipeSchedule(routine),
    durationMinutes,
    enabled: false,
  });
  return response.routine;
}

/**
 * Removes everything that the import created. Returns the keys of the bots that could not be removed because of an
 * outage.
 */
async function rollBack({ bots, groups, routines, cloudRooms }: Created, section: string): Promise<readonly string[]> {
  const attempt = (method: string, path: string, body?: object) =>
    callLocalRoute(method, path, body).catch(ignored("leftovers have no effect without their bots"));
  for (const { id } of routines) await attempt("DELETE", `/api/routines/${encodeURIComponent(id)}`);
  for (const { id } of groups) await attempt("DELETE", `/api/groups/${encodeURIComponent(id)}`);
  for (const { projectId, roomId } of cloudRooms) {
    const path = `/api/cloud-rooms/${encodeURIComponent(projectId)}/${encodeURIComponent(roomId)}`;
    await attempt("PATCH", path, { archived: true });
  }
  const left: string[] = [];
  for (const [key, id] of bots) await callLocalRoute("DELETE", botPath(id)).catch(() => left.push(key));
  removeStoredTeam(section);
  emitTeamsFrame();
  return left;
}

function logImport({ id, agents }: Recipe, routines: number, rooms: number, skippedRooms: number): void {
  const parts = [
    `imported ${id}: ${agents.length} bots, ${routines} paused routines`,
    rooms > 0 && `${rooms} rooms on Orvane`,
    skippedRooms > 0 && `${skippedRooms} rooms left to create`,
  ];
  console.info(`[orvane recipes] ${parts.filter(Boolean).join(", ")}`);
}

function botPath(botId = ""): string {
  return `/api/bots/${encodeURIComponent(botId)}`;
}

function lowerCaseSet(names: readonly string[]): Set<string> {
  return new Set(names.map((name) => name.trim().toLowerCase()));
}
