import { cloudApi } from "../../platform/cloud-api";
import { sdkClient } from "../../platform/platform-sdk";
import { HttpError } from "../../router/responses";
import { saveBotPrefs } from "../preferences/bot-preferences";
import { notifyBotRemoved } from "./announce";
import { saveBootCache } from "./boot-cache";
import { type BotRecord, botIdOf, createBotRecord } from "./bot-record";
import { type CloudProject, readProject, readProjects } from "./platform-records";
import { addFirstBot, removeBot } from "./registry";
import { SharedList } from "./shared-list";

export interface NewBot {
  readonly name?: string | undefined;
  readonly title?: string | undefined;
  readonly description?: string | undefined;
  /** The marketplace item that the bot is made from. */
  readonly sourceItemId?: string | undefined;
}

const PROVISION_LASTS = { timeoutMs: 180_000 };

const projectList = new SharedList<CloudProject>();

/** Reads the projects that are bots. */
export async function readActiveProjects(): Promise<readonly CloudProject[]> {
  const projects = readProjects(await cloudApi.get("/projects"));
  return projects.filter(({ status }) => status === "active");
}

/** The projects with what was made or removed here since they were read. */
export function withLocalChanges(projects: readonly CloudProject[]): readonly CloudProject[] {
  return projectList.withEdits(projects);
}

/** Makes a bot on the platform and lists it first. The caller tells the interface. */
export async function provisionBot({ name, title, description, sourceItemId }: NewBot): Promise<BotRecord> {
  const wanted = {
    name: name?.trim() || "New project",
    seed_starter: true,
    starter_template: "general-knowledge-worker",
    ...(sourceItemId && { source_item_id: sourceItemId }),
  };
  const project = readProject(await cloudApi.post("/projects/provision", wanted, PROVISION_LASTS));
  if (!project) throw new HttpError("Orvane answered without the new bot", 502);
  const { project_id: id } = project;
  projectList.noteEdit((projects) =>
    projects.some((other) => other.project_id === id) ? projects : [project, ...projects],
  );
  const bot = createBotRecord(project);
  addFirstBot(bot);
  if (title !== undefined || description !== undefined) {
    saveBotPrefs(id, { ...(title !== undefined && { title }), ...(description !== undefined && { description }) });
  }
  return bot;
}

export async function renameBot(bot: BotRecord, name: string): Promise<void> {
  const id = botIdOf(bot);
  await cloudApi.patch(`/projects/${id}`, { name });
  bot.project = { ...bot.project, name };
  projectList.noteEdit((projects) =>
    projects.map((project) => (project.project_id === id ? { ...project, name } : project)),
  );
}

/** Archives the bot's project, and forgets the bot once that is done. One that is gone already counts as archived. */
export async function archiveBot(bot: BotRecord): Promise<void> {
  const botId = botIdOf(bot);
  await sdkClient()
    .project(botId)
    .archive()
    .catch((problem: unknown) => {
      const status = problem instanceof Error && "status" in problem ? problem.status : undefined;
      if (status !== 404) throw problem;
    });
  projectList.noteEdit((projects) => projects.filter(({ project_id: id }) => id !== botId));
  removeBot(botId);
  notifyBotRemoved(bot);
  await saveBootCache(); // or the next start would show it again
}
