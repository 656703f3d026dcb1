import { cloudApi } from "../../platform/cloud-api";
import { undefinedIfNotFound } from "../../platform/not-found";
import type { Attempt } from "../../router/attempts";
import { HttpError } from "../../router/responses";
import { saveBotPrefs } from "../preferences/bot-preferences";
import { leastUsedLook } from "../serialize/derived-look";
import { saveBootCache } from "./boot-cache";
import { notifyBotRemoved } from "./bot-events";
import { type BotRecord, botIdOf } from "./bot-record";
import { type CloudProject, firstValidTime, projectSchema, readProject, readProjects } from "./platform-records";
import { botRecordFor, listBots, prependBot, removeBot } from "./registry";
import { SharedList } from "./shared-list";

export interface NewBot {
  readonly name?: string | undefined;
  readonly title?: string | undefined;
  readonly description?: string | undefined;
  /** The marketplace item to create the bot from. */
  readonly sourceItemId?: string | undefined;
}

const PROVISION_TIMEOUT = { timeoutMs: 180_000 };

/** How far the platform's clock may be behind this device's. */
const CLOCK_TOLERANCE_MS = 5 * 60_000;

const projectList = new SharedList<CloudProject>();

export async function readActiveProjects(): Promise<readonly CloudProject[]> {
  const projects = readProjects(await cloudApi.get("/projects"));
  return projects.filter(({ status }) => status === "active");
}

/** Applies recent local creations, renames and deletions to a fetched project list. */
export function withLocalChanges(projects: readonly CloudProject[]): readonly CloudProject[] {
  return projectList.withEdits(projects);
}

/**
 * Creates a bot on the platform, once per attempt, and puts it first in the registry. The caller must emit the bot
 * frame.
 */
export async function provisionBot(
  { name, title, description, sourceItemId }: NewBot,
  attempt?: Attempt,
): Promise<BotRecord> {
  const wanted = {
    name: name?.trim() || "New project",
    seed_starter: true,
    starter_template: "general-knowledge-worker",
    ...(sourceItemId && { source_item_id: sourceItemId }),
  };
  const createProject = async () => {
    const created = readProject(await cloudApi.post("/projects/provision", wanted, PROVISION_TIMEOUT));
    if (!created) throw new HttpError("Orvane answered without the new bot", 502);
    return created;
  };
  const project = attempt ? await createProjectOnce(attempt, wanted, createProject) : await createProject();
  const { project_id: id } = project;
  projectList.recordEdit((projects) =>
    projects.some((other) => other.project_id === id) ? projects : [project, ...projects],
  );
  const bot = botRecordFor(project);
  const others = listBots().filter((other) => botIdOf(other) !== id);
  prependBot(bot);
  saveBotPrefs(id, {
    ...leastUsedLook(others),
    ...(title !== undefined && { title }),
    ...(description !== undefined && { description }),
  });
  return bot;
}

/**
 * Creates the project of a new bot. The platform cannot store the attempt id with it. So if the response is lost, the
 * project is recognised by its name, its age, and being unknown to this page.
 */
async function createProjectOnce(
  attempt: Attempt,
  { name, source_item_id }: { readonly name: string; readonly source_item_id?: string },
  create: () => Promise<CloudProject>,
): Promise<CloudProject> {
  const { startedAt, known } = await attempt.once("before the bot", async () => ({
    startedAt: Date.now(),
    known: new Set(listBots().map(botIdOf)),
  }));
  return attempt.create(`bot from ${source_item_id}`, create, async () => {
    const isCreated = ({ project_id: id, name: given, created_at }: CloudProject) =>
      given === name && !known.has(id) && (firstValidTime(created_at) ?? 0) > startedAt - CLOCK_TOLERANCE_MS;
    return (await readActiveProjects()).find(isCreated);
  });
}

export async function renameBot(bot: BotRecord, name: string): Promise<void> {
  await cloudApi.patch(`/projects/${botIdOf(bot)}`, { name });
  updateProjectLocally(bot, { name });
}

/** Copies the feature flags from a response that contains the bot's project. */
export function copyExperimentalFlags(bot: BotRecord, response: unknown): void {
  const { experimental } = projectSchema.pick({ experimental: true }).safeParse(response).data ?? {};
  if (!experimental) return;
  updateProjectLocally(bot, { experimental });
  void saveBootCache(); // the next start-up reads the flags before the platform has responded
}

function updateProjectLocally(bot: BotRecord, changes: Partial<CloudProject>): void {
  bot.project = { ...bot.project, ...changes };
  projectList.recordEdit((projects) =>
    projects.map((project) => (project.project_id === botIdOf(bot) ? { ...project, ...changes } : project)),
  );
}

/** Archives the bot's project, then removes the bot locally. A 404 counts as success. */
export async function archiveBot(bot: BotRecord): Promise<void> {
  const botId = botIdOf(bot);
  await undefinedIfNotFound(cloudApi.delete(`/projects/${botId}`));
  projectList.recordEdit((projects) => projects.filter(({ project_id: id }) => id !== botId));
  removeBot(botId);
  notifyBotRemoved(bot);
  await saveBootCache(); // otherwise the next start-up would show the bot again
}
