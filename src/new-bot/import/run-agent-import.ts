import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { ApiError, type LocalRequest } from "@/lib/local-api/local-api";
import { createStoredValue } from "@/lib/storage/stored-value";
import { countOf } from "@/lib/text/count-of";
import { sha256Hex } from "@/lib/text/utf8";
import type { AgentImport, ImportedAgent, ImportedFile } from "./agent-archive";

const COMPUTER_WAIT_MS = 180_000;
const COMPUTER_POLL_MS = 3000;

/**
 * The number of attempts to save the instructions. The first ones may fail, because the configuration of a bot that was
 * just created may not be writable yet.
 */
const INSTRUCTIONS_TRIES = 3;
const INSTRUCTIONS_RETRY_MS = 2000;

const IMPORT_FOLDER = "/workspace/imported";
const MEMORY_FILE = "MEMORY.md";

export interface AgentImportResult {
  readonly name: string;
  /** Missing if the bot could not be created. */
  readonly botId?: string;
  readonly done: readonly string[];
  readonly problems: readonly string[];
}

/** Calls an `/api/` route, like `fetchLocalApi`. */
export type ApiRequest = <Result>(path: string, options?: LocalRequest) => Promise<Result>;

interface Clock {
  now(): number;
  sleep(ms: number): Promise<void>;
}

const SYSTEM_CLOCK: Clock = {
  now: () => Date.now(),
  sleep: (ms) => new Promise((resolve) => setTimeout(resolve, ms)),
};

/** The imported parts of an agent. */
const importedSchema = z.object({
  /** Identifies the requests, so that repeating one whose response was lost creates nothing twice. */
  attemptId: z.string(),
  botId: z.string().optional(),
  /** The labels of the steps that succeeded, by step. */
  done: z.record(z.string(), z.string()),
  /** The paths of the files that were copied. */
  copied: z.array(z.string()),
});
type Imported = z.infer<typeof importedSchema>;

/**
 * The unfinished imports, by a hash of the agent. An import is saved after each step until no part is missing.
 * Importing the same archive again then adds only the missing parts, even if the page was closed during the import.
 */
const incomplete = createStoredValue(
  "vym-incomplete-imports",
  (value) => z.record(z.string(), importedSchema).safeParse(value).data,
  {},
);

function saveProgress(id: string, imported: Imported | undefined): void {
  const { [id]: _, ...others } = incomplete.read();
  incomplete.set(imported ? { ...others, [id]: imported } : others);
}

/**
 * Creates a bot for each agent, one after another. Never rejects: a failed step is reported as a problem of its agent,
 * and the other steps still run.
 */
export async function runAgentImport(
  { agents, source }: AgentImport,
  request: ApiRequest,
  onProgress: (text: string) => void = () => {},
  clock = SYSTEM_CLOCK,
): Promise<readonly AgentImportResult[]> {
  const results: AgentImportResult[] = [];
  const ids: string[] = [];
  for (const agent of agents) {
    const { key, name, instructions, routines } = agent;
    const id = await sha256Hex(JSON.stringify([source, key, name, instructions, routines]));
    const imported = await earlierImport(id, request);
    const saveImportProgress = () => saveProgress(id, imported);
    const result = await new AgentRun(
      agent,
      source,
      { request, onProgress, clock, save: saveImportProgress },
      imported,
    ).importAgent();
    results.push(result);
    ids.push(id);
  }
  if (results.every(({ problems }) => problems.length === 0)) for (const id of ids) saveProgress(id, undefined);
  return results;
}

/**
 * Returns the progress of an earlier import of the same agent. Starts from the beginning if the user has deleted its
 * bot.
 */
async function earlierImport(id: string, request: ApiRequest): Promise<Imported> {
  const earlier = incomplete.read()[id];
  const isGone =
    earlier?.botId !== undefined &&
    (await request(`/api/bots/${earlier.botId}`).then(
      () => false,
      (error: unknown) => error instanceof ApiError && error.status === 404,
    ));
  if (earlier && !isGone) return structuredClone(earlier);
  return { attemptId: crypto.randomUUID(), done: {}, copied: [] };
}

interface RunContext {
  readonly request: ApiRequest;
  readonly onProgress: (text: string) => void;
  readonly clock: Clock;
  /** Stores the progress of the import. Call it after each completed step. */
  readonly save: () => void;
}

class AgentRun {
  readonly #agent: ImportedAgent;
  readonly #source: string;
  readonly #context: RunContext;
  readonly #imported: Imported;
  readonly #problems: string[] = [];

  constructor(agent: ImportedAgent, source: string, context: RunContext, imported: Imported) {
    this.#agent = agent;
    this.#source = source;
    this.#context = context;
    this.#imported = imported;
  }

  async importAgent(): Promise<AgentImportResult> {
    const { name } = this.#agent;
    this.#imported.botId ??= await this.#createBot();
    this.#context.save();
    const { botId, done } = this.#imported;
    if (botId !== undefined) {
      await this.#importProfile(botId);
      await this.#importWorkspace(botId);
    }
    return { name, ...(botId !== undefined && { botId }), done: Object.values(done), problems: this.#problems };
  }

  async #createBot(): Promise<string | undefined> {
    const { name, title } = this.#agent;
    this.#context.onProgress(`Creating ${name}…`);
    try {
      const json = { name, ...(title && { title }) };
      const created = await this.#createRecord<{ id?: string; bot?: { id: string } }>("bot", "/api/bots", json);
      return created.bot ? created.bot.id : created.id;
    } catch (error) {
      this.#problems.push(`Could not create the bot: ${reasonOf(error)}`);
      return undefined;
    }
  }

  /** Imports the parts that do not need the bot's computer. */
  async #importProfile(botId: string): Promise<void> {
    const { title, instructions, avatar, routines } = this.#agent;
    const path = `/api/bots/${botId}`;
    if (instructions) {
      // The title is a preference of this user. The description shows the bot's role to other members of the team too.
      const profile = { soul: instructions, ...(title && { description: title }) };
      await this.#runStep("instructions", () => this.#saveInstructions(path, profile));
    }
    if (avatar) {
      await this.#runStep("avatar", async () => {
        const stored = await this.#upload<{ path: string }>("/api/attachments", avatar.bytes, avatar.mime);
        const avatarUrl = `/api/attachments/${stored.path.split("/").at(-1)}`;
        await this.#sendRequest("PATCH", path, { avatarUrl, avatarCrop: "circle" });
      });
    }
    for (const [index, { name, instruction: prompt, schedule, active: enabled }] of routines.entries()) {
      const step = `routine ${index}`; // two routines may have the same name
      const json = { botId, name, prompt, schedule, enabled };
      await this.#runStep(`routine "${name}"`, () => this.#createRecord(step, "/api/routines", json), step);
    }
  }

  async #saveInstructions(path: string, profile: { readonly soul: string }): Promise<void> {
    for (let attempt = 1; ; attempt++) {
      try {
        return await this.#sendRequest("PATCH", path, profile);
      } catch (error) {
        if (attempt === INSTRUCTIONS_TRIES) throw error;
        await this.#context.clock.sleep(INSTRUCTIONS_RETRY_MS);
      }
    }
  }

  async #importWorkspace(botId: string): Promise<void> {
    const { name, memories, skills, files } = this.#agent;
    const { done, copied } = this.#imported;
    const isMissing = memories.length > 0 && !done.memories;
    if (!isMissing && skills.every((skill) => done[`skill ${skill.name}`]) && copied.length === files.length) return;
    const { request, onProgress, clock } = this.#context;
    onProgress(`Setting up ${name}'s computer…`);
    delete done.computer; // the computer may have fallen asleep since an earlier import
    const hasComputer = await this.#runStep("computer", async () => {
      await this.#createRecord("thread", `/api/bots/${botId}/tasks`, {});
      if (await waitForWorkspaceRunning(request, botId, clock)) return;
      throw new Error("it did not start in time; open the bot and import again");
    });
    if (!hasComputer) return;

    if (memories.length > 0) {
      const label = countOf(memories.length, "memory", "memories");
      await this.#runStep(label, () => this.#addMemories(botId, memories), "memories");
    }
    for (const { name: skill, body } of skills) {
      onProgress(`Adding skill ${skill}…`);
      await this.#runStep(`skill ${skill}`, async () => {
        const encoded = encodeURIComponent(skill);
        const note = `Imported from ${this.#source} (${name})`;
        await this.#sendRequest("POST", `/api/skill-library/${encoded}`, { body, note });
        await this.#sendRequest("POST", `/api/bots/${botId}/skill-library/${encoded}/install`, {});
      });
    }
    if (files.length > 0) await this.#copyFiles(botId, files);
  }

  async #addMemories(botId: string, memories: readonly string[]): Promise<void> {
    const path = `/api/bots/${botId}/memory/file`;
    // A missing file is returned as an empty text. Any other failure must not overwrite the bot's memory.
    const { text = "" } = await this.#context.request<{ text?: string }>(`${path}?path=${MEMORY_FILE}`);
    if (text.includes(importedMemories(memories, this.#source))) return; // an earlier request has saved them, but its response was lost
    await this.#sendRequest("PUT", path, {
      path: MEMORY_FILE,
      text: appendImportedMemories(memories, this.#source, text),
    });
  }

  async #copyFiles(botId: string, files: readonly ImportedFile[]): Promise<void> {
    const { done, copied } = this.#imported;
    const missing = files.filter(({ path }) => !copied.includes(path));
    this.#context.onProgress(`Copying ${countOf(missing.length, "file")} for ${this.#agent.name}…`);
    for (const { path, bytes } of missing) {
      const slash = path.lastIndexOf("/");
      const dir = slash > 0 ? `${IMPORT_FOLDER}/${path.slice(0, slash)}` : IMPORT_FOLDER;
      const query = new URLSearchParams({ dir, name: path.slice(slash + 1) });
      try {
        await this.#upload(`/api/bots/${botId}/workspace/upload?${query}`, bytes, "application/octet-stream");
        copied.push(path);
      } catch (error) {
        this.#problems.push(`file ${path}: ${reasonOf(error)}`);
      }
    }
    if (copied.length > 0) done.files = `${countOf(copied.length, "file")} in imported/`;
    this.#context.save();
  }

  /** Runs a step unless an earlier import has completed it. Records the outcome, and returns whether it succeeded. */
  async #runStep(label: string, work: () => Promise<unknown>, step = label): Promise<boolean> {
    const { done } = this.#imported;
    if (done[step]) return true;
    try {
      await work();
      done[step] = label;
      this.#context.save();
      return true;
    } catch (error) {
      this.#problems.push(`${label}: ${reasonOf(error)}`);
      return false;
    }
  }

  #sendRequest<Result>(method: string, path: string, json: object): Promise<Result> {
    return this.#context.request(path, { method, json });
  }

  #createRecord<Result>(step: string, path: string, json: object): Promise<Result> {
    return this.#context.request(path, { method: "POST", json, attemptId: `${this.#imported.attemptId} ${step}` });
  }

  #upload<Result>(path: string, body: Uint8Array<ArrayBuffer>, type: string): Promise<Result> {
    return this.#context.request(path, { method: "POST", headers: { "content-type": type }, body });
  }
}

/** Returns false if the bot's computer does not run within three minutes. */
async function waitForWorkspaceRunning(request: ApiRequest, botId: string, clock = SYSTEM_CLOCK): Promise<boolean> {
  const deadline = clock.now() + COMPUTER_WAIT_MS;
  for (;;) {
    const { status } = await request<{ status?: string }>(`/api/bots/${botId}/workspace/status?fresh=1`).catch(
      ignored("the next poll asks again", { status: undefined }),
    );
    if (status === "running") return true;
    if (clock.now() >= deadline) return false;
    await clock.sleep(COMPUTER_POLL_MS);
  }
}

/** The new text of the bot's memory file. */
export function appendImportedMemories(memories: readonly string[], source: string, existing: string): string {
  return `${existing.trimEnd() || "# Memory"}\n\n${importedMemories(memories, source)}`;
}

function importedMemories(memories: readonly string[], source: string): string {
  const lines = memories.map((memory) => `- ${memory.replace(/(?<!\s)\s*[\r\n]\s*/g, " ")}\n`);
  return `## Imported from ${source}\n\n${lines.join("")}`;
}
