import { realpath, stat } from "node:fs/promises";
import { hostname } from "node:os";
import { setTimeout as sleep } from "node:timers/promises";
import type { Overview, ProviderEntry } from "@shared/code/daemon-protocol";
import { IDE_MEDIA_PREFIX, type IdeAgentDetail, type IdeRemoteState } from "@shared/code-remote/records";
import { agentFile, type RemoteFile, STATE_FILE } from "@shared/code-remote/remote-folder";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { decodeUrlPart } from "@shared/links/decode-url-part";
import { maskCodeRegions } from "@shared/rooms/code-regions";
import type { DaemonClient } from "../../client/daemon-client";
import { addEntries, NO_ROWS, type Rows } from "../../client/timeline-rows";
import { resolveInFolder } from "../../daemon/engine/folder";
import { isPicture } from "../../daemon/pictures";
import { openChatFile } from "./chat-files";
import { type SharedChat, summaryOf, takeFitting, transcriptOf, type WithPictures } from "./chat-records";
import type { Media } from "./media";
import type { SealedFolder } from "./sealed-folder";

/**
 * The interval at which to publish the time. The phone assumes that a computer is offline after 3 minutes of silence.
 */
const HEARTBEAT_MS = 30_000;
/** The minimum interval between two updates of a chat. The phone polls only every few seconds. */
const PAUSE_MS = 700;
/** Matches an image in Markdown. A path that contains spaces is in angle brackets. */
const PICTURE = /!\[([^[\]]*)\]\(\s*(?:<([^<>\n]+)>|([^()\s<>]+))\s*\)/g;

interface Followed {
  rows: Rows;
  /** The last published record as JSON, without its revision. */
  published?: string;
  rev: number;
  unsubscribe?: () => void;
}

/** Publishes the shared chats to the phone, and keeps them up to date. */
export class Publisher {
  readonly #folder: SealedFolder;
  readonly #media: Media;
  readonly #followed = new Map<string, Followed>();
  readonly #heartbeat: NodeJS.Timeout;
  #client: DaemonClient | undefined;
  #engines: readonly ProviderEntry[] | undefined;
  #overview: Overview | undefined;
  #focus: IdeRemoteState["focus"];
  readonly #stopped = new AbortController();
  #hasChanged = false;
  #isWriting = false;
  #writing: Promise<void> = Promise.resolve();

  constructor(folder: SealedFolder, media: Media, onHeartbeat: () => void) {
    this.#folder = folder;
    this.#media = media;
    this.#heartbeat = setInterval(() => {
      this.#schedule();
      onHeartbeat();
    }, HEARTBEAT_MS);
    this.#schedule();
  }

  /** Stops publishing. Resolves once all writes have ended. */
  async stop(): Promise<void> {
    this.#stopped.abort();
    clearInterval(this.#heartbeat);
    for (const { unsubscribe } of this.#followed.values()) unsubscribe?.();
    await this.#writing;
  }

  /** Shares exactly these chats. `focus` is a chat that the phone opens. */
  setSharedChats(agentIds: readonly string[], focus?: string): void {
    for (const [id, { unsubscribe }] of this.#followed) {
      if (agentIds.includes(id)) continue;
      unsubscribe?.();
      this.#followed.delete(id);
    }
    for (const id of agentIds) {
      if (this.#followed.has(id)) continue;
      this.#followed.set(id, { rows: NO_ROWS, rev: 0 });
      this.#followAgent(id);
    }
    if (focus) this.#focus = { agentId: focus, at: new Date().toISOString() };
    this.#schedule();
  }

  /** Call this after each connection to the daemon. Subscribes to the shared chats again. */
  handleConnected(client: DaemonClient, engines: readonly ProviderEntry[]): void {
    this.#client = client;
    this.#engines = engines;
    for (const id of this.#followed.keys()) this.#followAgent(id);
    this.#schedule();
  }

  setOverview(overview: Overview): void {
    this.#overview = overview;
    this.#schedule();
  }

  /** Returns a chat; undefined unless it exists and is shared. */
  chat(agentId: string): SharedChat | undefined {
    const followed = this.#followed.get(agentId);
    const agent = this.#overview?.agents.find(({ id }) => id === agentId);
    const workspace = this.#overview?.workspaces.find(({ id }) => id === agent?.workspaceId);
    if (!followed || !agent || !workspace) return undefined;
    const engine = this.#engines?.find(({ provider }) => provider === agent.provider);
    return { agent, workspace, engine, rows: followed.rows.rows };
  }

  /**
   * Follows the timeline of a chat. Subscribes before reading the history, so that no entry is missed; duplicates are
   * ignored.
   */
  async #followAgent(agentId: string): Promise<void> {
    const client = this.#client;
    const followed = this.#followed.get(agentId);
    if (!client || !followed) return;
    let early: Parameters<typeof addEntries>[1] | undefined = [];
    const add = (entries: Parameters<typeof addEntries>[1]) => {
      followed.rows = addEntries(followed.rows, entries);
      this.#schedule();
    };
    try {
      const unsubscribe = await client.subscribeAgentTimeline(agentId, (message) => {
        if (message.type !== "timeline") return;
        if (early) early = [...early, message];
        else add([message]);
      });
      if (this.#followed.get(agentId) !== followed) return unsubscribe();
      followed.unsubscribe = unsubscribe;
      const { entries } = await client.fetchAgentTimeline(agentId);
      add([...entries, ...early]);
      early = undefined;
    } catch {
      // The chat was deleted, or the daemon has ended. After a restart of the daemon, `handleConnected` subscribes
      // again.
    }
  }

  #schedule(): void {
    this.#hasChanged = true;
    if (this.#isWriting) return;
    this.#isWriting = true;
    this.#writing = this.#writeChanges();
  }

  /** Publishes all changes, including those that occur during the update. */
  async #writeChanges(): Promise<void> {
    const { signal } = this.#stopped;
    while (this.#hasChanged && !signal.aborted) {
      await sleep(PAUSE_MS, undefined, { signal }).catch(ignored("the publisher was stopped"));
      this.#hasChanged = false;
      if (signal.aborted) break;
      await this.#write().catch((error) => {
        console.warn("[phone access] could not update the phone's files:", reasonOf(error));
      });
    }
    this.#isWriting = false;
  }

  async #write(): Promise<void> {
    // Without the list of engines, chats would be published without their mode.
    if (!this.#overview || !this.#engines) return;
    const chats = [...this.#followed.keys()].flatMap((id) => this.chat(id) ?? []);
    for (const chat of chats) await this.#writeChat(chat);
    const state: IdeRemoteState = {
      at: new Date().toISOString(),
      host: hostname(),
      agents: takeFitting(chats.toReversed().map(summaryOf)),
      ...(this.#focus && { focus: this.#focus }),
    };
    await this.#folder.write(STATE_FILE, state);
    await this.#removeUnshared(chats);
  }

  async #writeChat(chat: SharedChat): Promise<void> {
    const followed = this.#followed.get(chat.agent.id);
    if (!followed) return;
    const record = { agent: summaryOf(chat), ...(await transcriptOf(chat, this.#withPictures)) };
    const text = JSON.stringify(record);
    if (text === followed.published) return;
    // Use the time, so that the revision also increases across restarts of the app.
    followed.rev = Math.max(followed.rev + 1, Date.now());
    await this.#folder.write(fileOf(chat), { rev: followed.rev, ...record } satisfies IdeAgentDetail);
    followed.published = text;
  }

  async #removeUnshared(chats: readonly SharedChat[]): Promise<void> {
    const shared = new Set(chats.map(({ agent }) => `${agent.id}.json`));
    for (const name of await this.#folder.list("agents")) {
      if (!shared.has(name)) await this.#folder.remove({ path: ["agents", name] });
    }
  }

  /**
   * Publishes the images in a message, and replaces their paths by references. Images in code, and those that cannot be
   * published, stay as they are.
   */
  readonly #withPictures: WithPictures = async ({ workspace: { folder } }, text) => {
    const isCode = maskCodeRegions(text);
    const parts: string[] = [];
    let end = 0;
    for (const { 0: whole, 1: name = "", 2: spacedPath, 3: plainPath = "", index } of text.matchAll(PICTURE)) {
      const written = spacedPath ?? plainPath;
      const path = decodeUrlPart(written) ?? written;
      if (isCode[index] || !isPicture(path)) continue;
      const reference = await this.#publishPicture(folder, path).catch(ignored("the text keeps the picture's path"));
      if (!reference) continue;
      parts.push(text.slice(end, index), `![${name}](${IDE_MEDIA_PREFIX}${reference})`);
      end = index + whole.length;
    }
    return parts.join("") + text.slice(end);
  };

  async #publishPicture(folder: string, path: string): Promise<string> {
    const file = await resolveInFolder(await realpath(folder), path);
    const { mtimeMs } = await stat(file);
    return (await this.#media.publishOnce(`${file}|${mtimeMs}`, () => openChatFile(folder, path))).id;
  }
}

function fileOf({ agent: { id } }: SharedChat): RemoteFile {
  return agentFile(`agents/${id}.json`, id);
}
