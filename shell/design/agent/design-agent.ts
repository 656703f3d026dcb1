import { CLI_AGENT, type DesignEngineInfo } from "@shared/design-agent/engines";
import type { DesignAgentEvent, DesignHistoryTurn, RunEvent } from "@shared/design-agent/turns";
import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import { type PromptInput, promptInputSchema } from "./prompt-input";

export type EmitRunEvent = (event: RunEvent) => void;

/** A checked prompt for the agent that works in a design's real folder. */
export interface DesignTurn extends Omit<PromptInput, "folder" | "agent" | "request"> {
  readonly folder: string;
  readonly runId: string;
  readonly emit: EmitRunEvent;
}

/** The engines of the code application. */
export interface DesignEngine {
  agents(folder: string | undefined): Promise<readonly DesignEngineInfo[]>;
  /** Resolves once the turn is under way. A turn that rejects emits no "done" event. */
  prompt(provider: string, turn: DesignTurn): Promise<void>;
  stop(runId: string): boolean;
  respond(runId: string, requestId: string, choice: unknown): Promise<boolean>;
  history(agentId: string): Promise<readonly DesignHistoryTurn[]>;
}

interface DesignAgentOptions {
  readonly resolveFolder: (folder: unknown) => Promise<string>;
  /** Undefined without code mode. */
  readonly engine: DesignEngine | undefined;
  /** Called at the start of each turn. */
  readonly onRun?: (folder: string) => Promise<void>;
  readonly log?: (text: string) => void;
}

export type DesignAgent = ReturnType<typeof createDesignAgent>;

const SESSION_ID = /^[\w-]{8,80}$/;

/** Runs the turns of design agents: on the code application's engines, or on the installed command-line agent. */
export function createDesignAgent({ resolveFolder, engine, onRun, log = console.warn }: DesignAgentOptions) {
  const engineRuns = new Set<string>();
  let turns = 0;

  async function agents(folder?: unknown): Promise<readonly DesignEngineInfo[]> {
    const root = typeof folder === "string" ? await resolveFolder(folder).catch(() => undefined) : undefined;
    return (await engine?.agents(root).catch(() => [])) ?? [];
  }

  async function prompt(input: unknown, emit: (event: DesignAgentEvent) => void): Promise<{ readonly runId: string }> {
    const { agent, request, ...turn } = promptInputSchema.parse(input);
    const folder = await resolveFolder(turn.folder);
    onRun?.(folder).catch((error) => log(`[design] the Canvas mirror did not start: ${reasonOf(error)}`));
    if (!turn.prompt) throw new Error("Type what you want first");

    const runId = `run-${Date.now().toString(36)}-${++turns}`;
    const emitTagged: EmitRunEvent = (event) => emit({ ...event, runId, ...(request && { request }) });
    if (!engine || !agent || agent === CLI_AGENT) throw new Error("That agent is not available");
    engineRuns.add(runId);
    try {
      await engine.prompt(agent, {
        ...turn,
        folder,
        runId,
        emit(event) {
          if (event.type === "done") engineRuns.delete(runId);
          emitTagged(event);
        },
      });
    } catch (error) {
      engineRuns.delete(runId);
      throw error;
    }
    return { runId };
  }

  return {
    agents,
    prompt,
    stop(runId: unknown): boolean {
      return typeof runId === "string" && engineRuns.has(runId) && engine?.stop(runId) === true;
    },
    async respond(runId: unknown, requestId: unknown, choice: unknown): Promise<boolean> {
      if (typeof runId !== "string" || !engineRuns.has(runId) || typeof requestId !== "string") return false;
      return (await engine?.respond(runId, requestId, choice)) === true;
    },
    async history(chat: unknown): Promise<readonly DesignHistoryTurn[]> {
      if (!isRecord(chat) || chat.engine === CLI_AGENT) return [];
      await resolveFolder(chat.folder);
      const { sessionId } = chat;
      if (typeof sessionId !== "string" || !SESSION_ID.test(sessionId)) return [];
      return (await engine?.history(sessionId)) ?? [];
    },
  };
}
