import { existsSync, mkdirSync, realpathSync, statSync } from "node:fs";
import { basename, isAbsolute, join } from "node:path";
import {
  type Agent,
  type AgentRecord,
  type CallParameters,
  DESIGN_LABEL,
  type Overview,
  type ToolServers,
  type Workspace,
} from "@shared/code/daemon-protocol";
import { Chat } from "./chat";
import { folderIdOf } from "./engine/folder";
import { resolveChoice } from "./engine/providers";
import { PlatformSignIn } from "./platform-sign-in";
import { readState, writeState } from "./state-file";
import { Timeline } from "./timeline";

const TITLE_LENGTH = 60;

/** The projects and chats of one home folder. Changes are written to disk before they are announced. */
export class Daemon {
  readonly serverId: string;
  readonly signIn = new PlatformSignIn();
  readonly #home: string;
  readonly #workspaces: Map<string, Workspace>;
  readonly #chats = new Map<string, Chat>();
  /** The design editor's chats in deleted projects. The editor still refers to them and can restore them. */
  readonly #archived = new Map<string, AgentRecord>();
  readonly #listeners = new Set<() => void>();

  constructor(home: string) {
    this.#home = home;
    mkdirSync(join(home, "chats"), { recursive: true, mode: 0o700 });
    const { serverId, workspaces, agents } = readState(join(home, "state.json"));
    this.serverId = serverId;
    this.#workspaces = new Map(workspaces.map((workspace) => [workspace.id, workspace]));
    for (const record of agents) {
      if (record.archivedAt) this.#archived.set(record.id, record);
      else this.#addChat(record);
    }
    this.#save();
    for (const chat of this.#chats.values()) chat.sendNext();
  }

  overview(): Overview {
    return {
      workspaces: [...this.#workspaces.values()],
      agents: [...this.#chats.values()].map((chat) => chat.snapshot()),
    };
  }

  onChange(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Returns an agent's record, also for an archived chat. */
  agent(id: string): Agent | null {
    const archived = this.#archived.get(id);
    return archived ? { ...archived, pendingPermissions: [] } : (this.#chats.get(id)?.snapshot() ?? null);
  }

  timeline(id: string): Timeline {
    return this.#archived.has(id) ? this.#timelineOf(id) : this.chat(id).timeline;
  }

  chat(id: string): Chat {
    const chat = this.#chats.get(id);
    if (!chat) throw new Error("This chat no longer exists");
    return chat;
  }

  openProject(path: string): Workspace {
    const stats = isAbsolute(path) ? statSync(path, { throwIfNoEntry: false }) : undefined;
    if (!stats?.isDirectory()) throw new Error(`${path} is not a folder`);
    const folder = realpathSync(path);
    const known = [...this.#workspaces.values()].find((workspace) => workspace.folder === folder);
    if (known) return known;
    const name = basename(folder) || folder;
    const moved = this.#findMovedProject(folderIdOf(stats));
    if (moved) {
      Object.assign(moved, { folder, ...(!moved.hasCustomName && { name }) });
      this.#save();
      return moved;
    }
    const id = crypto.randomUUID();
    const workspace = {
      id,
      projectId: id,
      folder,
      name,
      hasCustomName: false,
      allowed: [],
    };
    this.#workspaces.set(id, workspace);
    this.#save();
    return workspace;
  }

  renameProject(id: string, name: string): void {
    Object.assign(this.#workspace(id), { name, hasCustomName: true });
    this.#save();
  }

  /** Deletes a project and its chats, but archives those of the design editor. The project's folder is not changed. */
  async deleteProject(id: string): Promise<void> {
    const chats = [...this.#chats.values()].filter(({ record }) => record.workspaceId === id);
    const archivedAt = new Date().toISOString();
    for (const { record } of chats) {
      this.#chats.delete(record.id);
      if (record.labels[DESIGN_LABEL]) this.#archived.set(record.id, { ...record, status: "idle", archivedAt });
    }
    this.#workspaces.delete(id);
    this.#save();
    await Promise.all(
      chats.map(async (chat) => {
        await chat.close();
        if (!chat.record.labels[DESIGN_LABEL]) chat.timeline.delete();
      }),
    );
  }

  createAgent(options: CallParameters<"createAgent">): Chat {
    const { id = crypto.randomUUID(), provider, cwd, workspaceId, title, labels = {}, initialPrompt } = options;
    const { mcpServers, images } = options;
    const known = this.#chats.get(id);
    if (known) return known;
    const record: AgentRecord = {
      id,
      provider,
      ...resolveChoice(options),
      workspaceId: workspaceId ? this.#workspace(workspaceId).id : this.openProject(cwd).id,
      title: (title || initialPrompt?.trim().split("\n")[0] || "New chat").slice(0, TITLE_LENGTH),
      labels,
      status: "idle",
      archivedAt: null,
      persistence: { provider, sessionId: id },
    };
    const chat = this.#addChat(record, mcpServers);
    try {
      if (initialPrompt) chat.send({ text: initialPrompt }, { images });
      else this.#save();
    } catch (error) {
      // The disk may be full. Remove the chat, because a retry would find it without its first message.
      this.#chats.delete(id);
      throw error;
    }
    return chat;
  }

  /** Restores a chat from its engine session, which contains the conversation. */
  importAgent({ provider, sessionId, cwd, workspaceId }: CallParameters<"importAgent">): Chat {
    const archived = this.#archived.get(sessionId);
    const record = archived ?? this.chat(sessionId).record;
    if (record.provider !== provider) throw new Error(`This chat does not run on ${provider}`);
    if (!archived) return this.chat(sessionId);
    const workspace = workspaceId ? this.#workspace(workspaceId) : this.openProject(cwd);
    this.#archived.delete(sessionId);
    const chat = this.#addChat({ ...archived, archivedAt: null, workspaceId: workspace.id });
    this.#save();
    return chat;
  }

  /** Stops all turns and their commands. Queued messages are sent when the daemon starts again. */
  async stop(): Promise<void> {
    await Promise.all([...this.#chats.values()].map((chat) => chat.close()));
  }

  /** Returns the project that had this folder at another path, so that its chats can continue in it. */
  #findMovedProject(folderId: string | undefined): Workspace | undefined {
    if (folderId === undefined) return undefined;
    const workspaces = [...this.#workspaces.values()];
    return workspaces.find((workspace) => workspace.folderId === folderId && !existsSync(workspace.folder));
  }

  #workspace(id: string): Workspace {
    const workspace = this.#workspaces.get(id);
    if (!workspace) throw new Error("This project no longer exists");
    return workspace;
  }

  #timelineOf(id: string): Timeline {
    return new Timeline(join(this.#home, "chats", `${id}.jsonl`));
  }

  #addChat(record: AgentRecord, toolServers: ToolServers = {}): Chat {
    const timeline = this.#timelineOf(record.id);
    const workspace = this.#workspace(record.workspaceId);
    const { signIn } = this;
    const chat = new Chat({ record, timeline, workspace, toolServers, signIn, onChange: () => this.#saveChat() });
    this.#chats.set(record.id, chat);
    return chat;
  }

  /**
   * Saves a change of a chat, and returns whether that worked. A full disk must not end its turn; the next change
   * writes the whole state again.
   */
  #saveChat(): boolean {
    try {
      this.#save();
      return true;
    } catch (error) {
      console.error("The state could not be saved:", error);
      this.#notifyListeners();
      return false;
    }
  }

  #save(): void {
    const agents = [...[...this.#chats.values()].map(({ record }) => record), ...this.#archived.values()];
    writeState(join(this.#home, "state.json"), {
      serverId: this.serverId,
      workspaces: [...this.#workspaces.values()],
      agents,
    });
    this.#notifyListeners();
  }

  #notifyListeners(): void {
    for (const listener of this.#listeners) listener();
  }
}
