import type { DaemonClient } from "@shared/code/daemon-client";
import type { DesignEngine } from "../design-agent";
import { chatHistory } from "./chat-history";
import type { DesignChats } from "./design-chats";
import { DesignRun } from "./design-run";
import { enginesWhenLoaded } from "./engine-list";

const STALL_MS = 45_000;

interface Options {
  readonly client: () => Promise<DaemonClient>;
  readonly chats: DesignChats;
  readonly signIn: (daemon: DaemonClient) => Promise<void>;
  readonly stallMs?: number;
  readonly log?: (text: string) => void;
}

/** Runs design turns on the engines of the code application. */
export function createDesignEngine(options: Options): DesignEngine {
  const { client, chats, signIn, stallMs = STALL_MS, log = console.warn } = options;
  const runs = new Map<string, DesignRun>();

  return {
    async agents(folder) {
      const daemon = await client();
      await signIn(daemon);
      return enginesWhenLoaded(async () => (await daemon.getProvidersSnapshot({ cwd: folder })).entries);
    },
    async prompt(provider, turn) {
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
    stop(runId) {
      const run = runs.get(runId);
      run?.stop();
      return run !== undefined;
    },
    async respond(runId, requestId, choice) {
      return (await runs.get(runId)?.respond(requestId, choice)) === true;
    },
    async history(agentId) {
      const { entries } = await (await client()).fetchAgentTimeline(agentId);
      return chatHistory(entries.map(({ item }) => item));
    },
  };
}
