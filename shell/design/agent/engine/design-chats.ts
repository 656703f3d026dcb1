import { setTimeout as sleep } from "node:timers/promises";
import type { DaemonClient } from "@shared/code/daemon-client";
import { DESIGN_LABEL, type ProviderEntry, type ToolServers } from "@shared/code/daemon-protocol";
import type { PromptPicture } from "@shared/design-agent/turns";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { DESIGN_AGENT_GUIDE } from "../guide";
import { isUnattended, pickDesignMode, pickEditMode } from "./modes";

const TOOLS_SERVER = "orvane-design";
const MAX_TITLE = 80;
const RETRY_PAUSE_MS = 1000;

export interface NewChat {
  readonly folder: string;
  readonly model: string | null;
  readonly thinking: string | null;
  readonly title: string | null;
  /** The prompt of the chat's first turn, which starts at once. */
  readonly prompt: string;
  readonly images: readonly PromptPicture[];
  readonly auto: boolean;
}

interface Options {
  readonly client: () => Promise<DaemonClient>;
  /** Returns the tool server entry for a design, as agents expect it in their configuration. */
  readonly toolServer: (folder: string) => Promise<ToolServers[string]>;
  readonly log: (text: string) => void;
}

export type DesignChats = ReturnType<typeof createDesignChats>;

/** Manages a design's project in the code application and the chats in that project. */
export function createDesignChats({ client, toolServer, log }: Options) {
  function logError<Result>(message: string, result: Result): (error: unknown) => Result {
    return (error) => {
      log(`[design] ${message}: ${reasonOf(error)}`);
      return result;
    };
  }

  /**
   * Opens the folder as a project in the code application. The project's id is not cached, because the user can delete
   * the project there.
   */
  async function openWorkspace(folder: string): Promise<string> {
    const daemon = await client();
    const { workspace } = await daemon.openProject(folder);
    const name = designProjectName(folder);
    if (!workspace.hasCustomName && workspace.name !== name) {
      await daemon
        .renameProject(workspace.projectId, name)
        .catch(logError("could not name the design's project in Orvane Code", undefined));
    }
    return workspace.id;
  }

  function workspaceFor(folder: string): Promise<string | undefined> {
    return openWorkspace(folder).catch(
      logError("no workspace for the design folder; running the agent without one", undefined),
    );
  }

  /** Returns the design's own tool server for its agents. */
  async function toolServers(folder: string): Promise<ToolServers | undefined> {
    const server = await toolServer(folder).catch(logError("no canvas tools for this agent", undefined));
    return server && { [TOOLS_SERVER]: server };
  }

  async function create(engine: ProviderEntry, chat: NewChat): Promise<string> {
    const { folder, model, thinking, title, prompt, images, auto } = chat;
    const workspaceId = await workspaceFor(folder);
    const mcpServers = await toolServers(folder);
    const daemon = await client();
    const { id } = await daemon.createAgent({
      provider: engine.provider,
      cwd: folder,
      workspaceId,
      model: model ?? undefined,
      thinkingOptionId: thinking || undefined,
      modeId: pickDesignMode(engine, auto),
      systemPrompt: DESIGN_AGENT_GUIDE,
      title: designChatTitle(folder, title),
      labels: { [DESIGN_LABEL]: "1" },
      mcpServers,
      initialPrompt: prompt || undefined,
      images: images.length > 0 ? [...images] : undefined,
    });
    if (!id) throw new Error("Orvane Code did not start the agent");
    return id;
  }

  /**
   * Makes sure that a chat exists. Resolves to its id, which changes if the chat had to be restored, or to undefined if
   * it is gone.
   */
  async function ensureChat(folder: string, agentId: string): Promise<string | undefined> {
    const daemon = await client();
    const agent = await daemon.fetchAgent(agentId).catch(ignored("the turn then starts a new chat", null));
    if (!agent?.archivedAt) return agent?.id;
    const { sessionId, provider = agent.provider } = agent.persistence ?? {};
    if (!sessionId) return undefined;
    const workspaceId = await workspaceFor(folder);
    return daemon
      .importAgent({ provider, sessionId, cwd: folder, workspaceId })
      .then((revived) => revived.id || agentId)
      .catch(logError("could not bring the board's chat back in Orvane Code", undefined));
  }

  async function setMode(agentId: string, modeId: string): Promise<void> {
    const daemon = await client();
    const agent = await daemon.fetchAgent(agentId);
    if (agent && agent.currentModeId !== modeId) await daemon.setAgentMode(agentId, modeId);
  }

  /** Switches a chat to a mode that asks before running commands. Resolves to whether the daemon confirmed it. */
  async function leaveUnattended(folder: string, agentId: string): Promise<boolean> {
    const daemon = await client();
    const currentMode = async () => (await daemon.fetchAgent(agentId))?.currentModeId;
    const agent = await daemon.fetchAgent(agentId);
    if (!agent) return false;
    if (!isUnattended(agent.currentModeId)) return true;
    const { entries } = await daemon.getProvidersSnapshot({ cwd: folder });
    const engine = entries.find(({ provider }) => provider === agent.provider);
    const mode = engine && pickEditMode(engine);
    if (!mode) return false;
    await daemon.setAgentMode(agentId, mode);
    const confirmed = await currentMode();
    return confirmed !== undefined && !isUnattended(confirmed);
  }

  return {
    openWorkspace,
    toolServers,
    create,
    keep: ensureChat,
    setMode: (agentId: string, modeId: string) =>
      setMode(agentId, modeId).catch(logError("could not change the chat's permission mode", undefined)),
    /** Tries twice, so that one lost connection does not leave a chat that runs every command without asking. */
    async leaveUnattended(folder: string, agentId: string): Promise<boolean> {
      for (let attempt = 1; ; attempt++) {
        const isOut = await leaveUnattended(folder, agentId).catch(
          logError("could not take the chat out of Auto before opening it in Orvane Code", false),
        );
        if (isOut || attempt === 2) return isOut;
        await sleep(RETRY_PAUSE_MS);
      }
    },
  };
}

function designProjectName(folder: string): string {
  return `Design - ${folderName(folder)}`;
}

function designChatTitle(folder: string, boardName: string | null): string {
  return boardName?.trim().slice(0, MAX_TITLE) || `Design · ${folderName(folder)}`;
}

function folderName(folder: string): string {
  return folder.split(/[/\\]/).findLast(Boolean) ?? "design";
}
