import type { DaemonClient } from "@shared/code/daemon-client";
import { CLI_AGENT, type DesignEngineInfo } from "@shared/design-agent/engines";
import type { OpenInCodeInput } from "@shared/design-agent/open-in-code";
import type { DesignHistoryTurn } from "@shared/design-agent/turns";
import { reasonOf } from "@shared/errors/reason";
import { type DesignTurn, SESSION_ID } from "../design-turn";
import { chatHistory } from "./chat-history";
import type { DesignChats } from "./design-chats";
import { DesignRun } from "./design-run";
import { enginesFromSnapshot, enginesWhenLoaded } from "./engine-list";

const STALL_MS = 45_000;
const MAX_CONTEXT = 12_000;

interface Options {
  readonly client: () => Promise<DaemonClient>;
  readonly chats: DesignChats;
  readonly signIn: (daemon: DaemonClient) => Promise<void>;
  readonly stallMs?: number;
  readonly log?: (text: string) => void;
}

export interface CodeChat {
  readonly serverId: string;
  readonly agentId: string;
  /** Set if the design must continue another chat from now on, either a new or a restored one. */
  readonly created?: { readonly engine: string; readonly sessionId: string };
}

export type DesignEngine = ReturnType<typeof createDesignEngine>;

/** Runs design turns on the engines of the code application. */
export function createDesignEngine(options: Options) {
  const { client, chats, signIn, stallMs = STALL_MS, log = console.warn } = options;
  const runs = new Map<string, DesignRun>();

  return {
    async agents(folder: string | undefined): Promise<readonly DesignEngineInfo[]> {
      const daemon = await client();
      await signIn(daemon);
      return enginesWhenLoaded(async () => (await daemon.getProvidersSnapshot({ cwd: folder })).entries);
    },
    /** Resolves once the turn has started. If this rejects, no "done" event follows. */
    async prompt(provider: string, turn: DesignTurn): Promise<void> {
      const daemon = await client();
      const { entries } = await daemon.getProvidersSnapshot({ cwd: turn.folder });
      const engine = entries.find((entry) => entry.provider === provider);
      if (!engine) throw new Error("That engine is not available in Orvane Code");
      const onEnd = () => runs.delete(turn.runId);
      const run = new DesignRun({ daemon, chats, engine, turn, stallMs, onEnd, log });
      runs.set(turn.runId, run);
      turn.emit({ type: "started", sessionId: turn.sessionId });
      try {
        await signIn(daemon);
        await run.start();
      } catch (error) {
        runs.delete(turn.runId);
        throw error;
      }
    },
    /** Resolves to false if the run is unknown or has ended. */
    async stop(runId: string): Promise<boolean> {
      const run = runs.get(runId);
      await run?.stop();
      return run !== undefined;
    },
    async respond(runId: string, requestId: string, choice: unknown): Promise<boolean> {
      return (await runs.get(runId)?.respond(requestId, choice)) === true;
    },
    async history(agentId: string): Promise<readonly DesignHistoryTurn[]> {
      const { entries } = await (await client()).fetchAgentTimeline(agentId);
      return chatHistory(entries.map(({ item }) => item));
    },
    /** Resolves to the design's chat, ready to be shown in code mode, or to a new one that starts with `context`. */
    async chatForCode(folder: string, chat: Omit<OpenInCodeInput, "folder" | "auto">): Promise<CodeChat> {
      const { engine, sessionId, model, thinking, title, context } = chat;
      // The design's project must exist before code mode shows.
      const workspaceId = await chats
        .openWorkspace(folder)
        .catch((error) => log(`[design] no project for the design in Orvane Code: ${reasonOf(error)}`));
      const daemon = await client();
      const serverId = daemon.getLastServerInfoMessage()?.serverId;
      if (!serverId) throw new Error("The daemon has no id");
      const isOfCode = engine !== CLI_AGENT && sessionId !== null && SESSION_ID.test(sessionId);
      const kept = isOfCode ? await chats.keep(folder, sessionId) : undefined;
      if (kept) {
        // In code mode the chat must ask before running commands, even if the last turn in design mode ran unattended.
        if (!(await chats.leaveUnattended(folder, kept)))
          throw new Error("The board's chat could not be taken out of Auto, so it was not opened in Orvane Code");
        if (kept === sessionId || !engine) return { serverId, agentId: kept };
        return { serverId, agentId: kept, created: { engine, sessionId: kept } };
      }

      if (!workspaceId) throw new Error("A new chat needs the design's project");
      const { entries } = await daemon.getProvidersSnapshot({ cwd: folder });
      const wanted = entries.find(({ provider }) => provider === engine);
      const entry = wanted ?? entries.find((candidate) => enginesFromSnapshot([candidate]).length > 0);
      if (!entry) throw new Error("No engine is available in Orvane Code");
      await signIn(daemon);
      const agentId = await chats.create(entry, {
        folder,
        model: wanted ? model : null,
        thinking: wanted ? thinking : null,
        title,
        prompt: context.trim().slice(0, MAX_CONTEXT),
        images: [],
        auto: false,
      });
      return { serverId, agentId, created: { engine: entry.provider, sessionId: agentId } };
    },
  };
}
