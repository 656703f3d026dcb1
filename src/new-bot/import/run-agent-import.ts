import { reasonOf } from "@shared/errors/reason";
import type { LocalRequest } from "@/lib/local-api/local-api";
import type { AgentImport, ImportedAgent, ImportedFile } from "./agent-archive";

const COMPUTER_WAIT_MS = 180_000;
const COMPUTER_POLL_MS = 3000;

/** A new bot's configuration may not be writable at once. */
const INSTRUCTIONS_TRIES = 3;
const INSTRUCTIONS_RETRY_MS = 2000;

const IMPORT_FOLDER = "/workspace/imported";
const MEMORY_FILE = "MEMORY.md";

/** What came over for one agent. */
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

/**
 * Creates a bot for each agent, one after another. Never rejects: what fails becomes a problem of its agent, and the rest
 * still comes over.
 */
export async function runAgentImport(
  { agents, source }: AgentImport,
  request: ApiRequest,
  onProgress: (text: string) => void = () => {},
  clock = SYSTEM_CLOCK,
): Promise<readonly AgentImportResult[]> {
  const results: AgentImportResult[] = [];
  for (const agent of agents) {
    const run = new AgentRun(agent, source, { request, onProgress, clock });
    results.push(await run.finish());
  }
  return results;
}

interface RunContext {
  readonly request: ApiRequest;
  readonly onProgress: (text: string) => void;
  readonly clock: Clock;
}

class AgentRun {
  readonly #agent: ImportedAgent;
  readonly #source: string;
  readonly #context: RunContext;
  readonly #done: string[] = [];
  readonly #problems: string[] = [];

  constructor(agent: ImportedAgent, source: string, context: RunContext) {
    this.#agent = agent;
    this.#source = source;
    this.#context = context;
  }

  async finish(): Promise<AgentImportResult> {
    const { name } = this.#agent;
    const botId = await this.#createBot();
    if (botId !== undefined) {
      await this.#importProfile(botId);
      await this.#importWorkspace(botId);
    }
    return { name, ...(botId !== undefined && { botId }), done: this.#done, problems: this.#problems };
  }

  async #createBot(): Promise<string | undefined> {
    const { name, title } = this.#agent;
    this.#context.onProgress(`Creating ${name}…`);
    try {
      const created = await this.#send<{ id?: string; bot?: { id: string } }>("POST", "/api/bots", {
        name,
        ...(title && { title }),
      });
      return created.bot ? created.bot.id : created.id;
    } catch (error) {
      this.#problems.push(`Could not create the bot: ${reasonOf(error)}`);
      return undefined;
    }
  }

  /** What needs no computer. */
  async #importProfile(botId: string): Promise<void> {
    const { instructions, avatar, routines } = this.#agent;
    const path = `/api/bots/${botId}`;
    if (instructions) await this.#step("instructions", () => this.#saveInstructions(path, instructions));
    if (avatar) {
      await this.#step("avatar", async () => {
        const stored = await this.#upload<{ path: string }>("/api/attachments", avatar.bytes, avatar.mime);
        const avatarUrl = `/api/attachments/${stored.path.split("/").at(-1)}`;
        await this.#send("PATCH", path, { avatarUrl, avatarCrop: "circle" });
      });
    }
    for (const { name, instruction: prompt, schedule, active: enabled } of routines) {
      await this.#step(`routine "${name}"`, () =>
        this.#send("POST", "/api/routines", { botId, name, prompt, schedule, enabled }),
      );
    }
  }

  async #saveInstructions(path: string, soul: string): Promise<void> {
    for (let attempt = 1; ; attempt++) {
      try {
        return await this.#send("PATCH", path, { soul });
      } catch (error) {
        if (attempt === INSTRUCTIONS_TRIES) throw error;
        await this.#context.clock.sleep(INSTRUCTIONS_RETRY_MS);
      }
    }
  }

  async #importWorkspace(botId: string): Promise<void> {
    const { name, memories, skills, files } = this.#agent;
    if (memories.length + skills.length + files.length === 0) return;
    const { request, onProgress, clock } = this.#context;
    onProgress(`Setting up ${name}'s computer…`);
    const hasComputer = await this.#step("computer", async () => {
      await this.#send("POST", `/api/bots/${botId}/tasks`, {});
      if (await waitForWorkspaceRunning(request, botId, clock)) return;
      throw new Error("it did not start in time; open the bot and import again");
    });
    if (!hasComputer) return;

    if (memories.length > 0) await this.#step(`${memories.length} memories`, () => this.#addMemories(botId, memories));
    for (const { name: skill, body } of skills) {
      onProgress(`Adding skill ${skill}…`);
      await this.#step(`skill ${skill}`, async () => {
        const encoded = encodeURIComponent(skill);
        const note = `Imported from ${this.#source} (${name})`;
        await this.#send("POST", `/api/skill-library/${encoded}`, { body, note });
        await this.#send("POST", `/api/bots/${botId}/skill-library/${encoded}/install`, {});
      });
    }
    if (files.length > 0) await this.#copyFiles(botId, files);
  }

  async #addMemories(botId: string, memories: readonly string[]): Promise<void> {
    const path = `/api/bots/${botId}/memory/file`;
    // A missing file reads as an empty text. Any other failure must not replace what the bot remembers.
    const { text = "" } = await this.#context.request<{ text?: string }>(`${path}?path=${MEMORY_FILE}`);
    await this.#send("PUT", path, { path: MEMORY_FILE, text: appendImportedMemories(memories, this.#source, text) });
  }

  async #copyFiles(botId: string, files: readonly ImportedFile[]): Promise<void> {
    this.#context.onProgress(`Copying ${files.length} files for ${this.#agent.name}…`);
    let copied = 0;
    for (const { path, bytes } of files) {
      const slash = path.lastIndexOf("/");
      const dir = slash > 0 ? `${IMPORT_FOLDER}/${path.slice(0, slash)}` : IMPORT_FOLDER;
      const query = new URLSearchParams({ dir, name: path.slice(slash + 1) });
      try {
        await this.#upload(`/api/bots/${botId}/workspace/upload?${query}`, bytes, "application/octet-stream");
        copied++;
      } catch (error) {
        this.#problems.push(`file ${path}: ${reasonOf(error)}`);
      }
    }
    if (copied > 0) this.#done.push(`${copied} files in imported/`);
  }

  /** Notes the outcome, and returns whether the step succeeded. */
  async #step(label: string, work: () => Promise<unknown>): Promise<boolean> {
    try {
      await work();
      this.#done.push(label);
      return true;
    } catch (error) {
      this.#problems.push(`${label}: ${reasonOf(error)}`);
      return false;
    }
  }

  #send<Result>(method: string, path: string, json: object): Promise<Result> {
    return this.#context.request(path, { method, json });
  }

  #upload<Result>(path: string, body: Uint8Array<ArrayBuffer>, type: string): Promise<Result> {
    return this.#context.request(path, { method: "POST", headers: { "content-type": type }, body });
  }
}

/** Returns false if the bot's computer does not run within three minutes. */
async function waitForWorkspaceRunning(request: ApiRequest, botId: string, clock = SYSTEM_CLOCK): Promise<boolean> {
  const deadline = clock.now() + COMPUTER_WAIT_MS;
  for (;;) {
    const { status } = await request<{ status?: string }>(`/api/bots/${botId}/workspace/status?fresh=1`).catch(() => ({
      status: undefined,
    }));
    if (status === "running") return true;
    if (clock.now() >= deadline) return false;
    await clock.sleep(COMPUTER_POLL_MS);
  }
}

/** The new text of the bot's memory file. */
export function appendImportedMemories(memories: readonly string[], source: string, existing: string): string {
  const lines = memories.map((memory) => `- ${memory.replace(/\s*[\r\n]\s*/g, " ")}\n`);
  return `${existing.trimEnd() || "# Memory"}\n\n## Imported from ${source}\n\n${lines.join("")}`;
}
