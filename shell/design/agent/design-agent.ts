import { CLI_AGENT, type DesignEngineInfo } from "@shared/design-agent/engines";
import type { DesignAgentEvent, DesignAgentTurn, DesignHistoryTurn } from "@shared/design-agent/turns";
import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import { CLAUDE_ENGINE } from "./cli/claude-protocol";
import type { CliTurns } from "./cli/cli-turns";
import { type EmitRunEvent, promptInputSchema, SESSION_ID } from "./design-turn";
import { withoutSelectionNote } from "./engine/chat-history";
import type { DesignEngine } from "./engine/design-engine";
import { LastTurns } from "./last-turns";

interface DesignAgentOptions {
  readonly resolveFolder: (folder: unknown) => Promise<string>;
  /** The engines of the code application; undefined without code mode. */
  readonly engine: DesignEngine | undefined;
  readonly cli: CliTurns;
  /** Called at the start of each turn. */
  readonly onRun?: (folder: string) => Promise<void>;
  readonly log?: (text: string) => void;
}

export type DesignAgent = ReturnType<typeof createDesignAgent>;

/** Runs the turns of design agents, either on the code application's engines or on the installed command-line agent. */
export function createDesignAgent({ resolveFolder, engine, cli, onRun, log = console.warn }: DesignAgentOptions) {
  const engineRuns = new Set<string>();
  const lastTurns = new LastTurns();
  let turns = 0;

  /** Lists the available agents. The command-line agent is listed only if the code application has no engine. */
  async function listAgents(folder?: unknown): Promise<readonly DesignEngineInfo[]> {
    const engines = await enginesOfCode(folder).catch((error) => {
      log(`[design] Orvane Code's engines are not available: ${reasonOf(error)}`);
      return [];
    });
    if (engines.length > 0) return engines;
    return cli.isInstalled() ? [CLAUDE_ENGINE] : [];
  }

  async function enginesOfCode(folder: unknown): Promise<readonly DesignEngineInfo[]> {
    return engine ? engine.agents(folder ? await resolveFolder(folder) : undefined) : [];
  }

  async function prompt(input: unknown, emit: (event: DesignAgentEvent) => void): Promise<{ readonly runId: string }> {
    const { agent, request, ...turn } = promptInputSchema.parse(input);
    const folder = await resolveFolder(turn.folder);
    onRun?.(folder).catch((error) => log(`[design] the Canvas mirror did not start: ${reasonOf(error)}`));
    if (!turn.prompt) throw new Error("Type what you want first");

    const runId = `run-${Date.now().toString(36)}-${++turns}`;
    const emitTagged: EmitRunEvent = (event) => {
      if (event.type === "done") engineRuns.delete(runId);
      const tagged = { ...event, runId, ...(request && { request }) };
      lastTurns.add(folder, tagged);
      emit(tagged);
    };
    if (!agent || (agent !== CLI_AGENT && !engine)) throw new Error("That agent is not available");
    const { sessionId } = turn;
    const typed = withoutSelectionNote(turn.prompt);
    lastTurns.begin(folder, { runId, request, engine: agent, startedAt: Date.now(), prompt: typed, sessionId });
    try {
      if (agent === CLI_AGENT) await cli.prompt({ ...turn, folder, runId, emit: emitTagged });
      else {
        engineRuns.add(runId);
        await engine?.prompt(agent, { ...turn, folder, runId, emit: emitTagged });
      }
    } catch (error) {
      engineRuns.delete(runId);
      // A page that was loaded while the turn was starting does not get this error, and would wait for the end forever.
      if (lastTurns.isShown(runId)) emitTagged({ type: "done", sessionId, error: reasonOf(error) });
      else lastTurns.forget(runId);
      throw error;
    }
    return { runId };
  }

  return {
    agents: listAgents,
    prompt,
    async lastTurn(folder: unknown): Promise<DesignAgentTurn | null> {
      return lastTurns.get(await resolveFolder(folder));
    },
    turnSeen: (runId: unknown): void => lastTurns.forget(runId),
    async stop(runId: unknown): Promise<boolean> {
      if (typeof runId !== "string") return false;
      return engineRuns.has(runId) ? (await engine?.stop(runId)) === true : cli.stop(runId);
    },
    /** Stops the turns of the command-line agent. Turns of the code application continue in its daemon. */
    stopAll: cli.stopAll,
    async respond(runId: unknown, requestId: unknown, choice: unknown): Promise<boolean> {
      if (typeof runId !== "string" || !engineRuns.has(runId) || typeof requestId !== "string") return false;
      const isChoice = typeof choice === "boolean" || isRecord(choice);
      return (await engine?.respond(runId, requestId, isChoice && choice)) === true;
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
