import { rm } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { IdePairing } from "@shared/code-remote/pairing-link";
import { deriveIdePairingKeys } from "@shared/code-remote/sealed-file";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { Tunnel } from "@shared/this-pc/tunnel-client";
import type { MessageToWorker } from "@shared/this-pc/tunnel-protocol";
import { DaemonClient } from "../../client/daemon-client";
import { WebSocket as NodeWebSocket } from "../../client/web-socket";
import { connectDaemon } from "../daemon/daemon-manager";
import { isTransportOpen } from "../daemon/local-transport";
import { runCommand } from "./commands";
import { Inbox } from "./inbox";
import { Media } from "./media";
import type { PhoneConnection } from "./phone-access-state";
import { Publisher } from "./publisher";
import { RefusedCall, SealedFolder } from "./sealed-folder";

const RETRY_MS = 3000;
/** How long to wait for the daemon. This is shorter than the phone waits for a result. */
const DAEMON_WAIT_MS = 15_000;
const DAEMON_POLL_MS = 100;

export interface SessionOptions extends Pick<IdePairing, "tunnelId" | "psk" | "root"> {
  /** The tunnel's own access token. */
  readonly token: string;
  /** The base URL of the platform's API, including the version path. */
  readonly apiUrl: string;
  /** The path of the file with the ids of all commands that were sent with this pairing code. */
  readonly ledger: string;
  readonly onConnection: (connection: PhoneConnection) => void;
}

/** Gives paired phones access to the shared chats, from `start` to `stop`. */
export class PhoneSession {
  readonly #folder: SealedFolder;
  readonly #publisher: Publisher;
  readonly #tunnel: Tunnel;
  readonly #stopped = new AbortController();
  #client: DaemonClient | undefined;

  static async start(options: SessionOptions): Promise<PhoneSession> {
    await rm(join(options.root, "media"), { recursive: true, force: true });
    return new PhoneSession(options, new SealedFolder(options.root, await deriveIdePairingKeys(options.psk)));
  }

  private constructor({ tunnelId, token, apiUrl, ledger, onConnection }: SessionOptions, folder: SealedFolder) {
    this.#folder = folder;
    const media = new Media(folder);
    const inbox = new Inbox(folder, ledger, (command) =>
      runCommand(command, { daemon: () => this.#daemon(), chat: (id) => this.#publisher.chat(id), folder, media }),
    );
    this.#publisher = new Publisher(folder, media, () => {
      const work = [this.#client && inbox.takeCommands(), inbox.removeOldFiles(), media.removeOld()];
      Promise.all(work).catch((error) => console.warn("[phone access] could not tidy up:", reasonOf(error)));
    });
    this.#tunnel = new Tunnel({
      pairing: { tunnelId, token, apiUrl: `${apiUrl}/tunnel` },
      receive: (message) => this.#receive(message, inbox),
      report: onConnection,
    });
    this.#followDaemon(() => inbox.takeCommands());
  }

  /** Shares exactly these chats. `focus` is a chat that the phone opens. */
  setSharedChats(agentIds: readonly string[], focus?: string): void {
    this.#publisher.setSharedChats(agentIds, focus);
  }

  /**
   * Sets the chats that a phone has switched to "Never ask" back to the mode that was chosen on this computer. Other
   * modes stay, because they may be stricter than that one.
   */
  async restoreModes(): Promise<void> {
    const client = await this.#daemon();
    for (const { id, currentModeId, modeBeforePhone } of (await client.fetchAgents()).entries)
      if (currentModeId === "bypass" && modeBeforePhone) await client.setAgentMode(id, modeBeforePhone);
  }

  /** Stops the session. Nothing writes to the folder once this has resolved. */
  async stop(): Promise<void> {
    this.#stopped.abort();
    this.#tunnel.close();
    await this.#publisher.stop();
    await this.#folder.close();
    this.#client?.close();
  }

  async #receive(message: Exclude<MessageToWorker, { type: "welcome" }>, inbox: Inbox) {
    if (message.type !== "call") return; // Ignores cancellations, because calls are short.
    const { id, method, args } = message;
    try {
      this.#tunnel.respond({ type: "result", id, result: await this.#folder.serve(method, args) });
      if (method === "fs.write" && this.#client) await inbox.takeCommands();
    } catch (error) {
      const code = error instanceof RefusedCall ? error.code : "FAILED";
      this.#tunnel.respond({ type: "error", id, code, message: reasonOf(error) });
    }
  }

  /** Stays connected to the daemon, and restarts it if it has died. */
  async #followDaemon(onConnected: () => Promise<void>): Promise<void> {
    const { signal } = this.#stopped;
    while (!signal.aborted && isTransportOpen()) {
      try {
        let onClose = () => {};
        const closed = new Promise<void>((resolve) => {
          onClose = () => {
            this.#client = undefined;
            resolve();
          };
        });
        const client = new DaemonClient({
          ...(await connectDaemon()),
          webSocketFactory: (url, protocols) => new NodeWebSocket(url, protocols) as unknown as WebSocket,
          onOverview: (overview) => this.#publisher.setOverview(overview),
          onClose,
        });
        await client.connect();
        this.#client = client;
        if (signal.aborted) client.close();
        this.#publisher.handleConnected(client, (await client.getProvidersSnapshot()).entries);
        await onConnected();
        await closed;
      } catch (error) {
        if (!signal.aborted && isTransportOpen())
          console.warn("[phone access] the daemon can't be reached:", reasonOf(error));
      }
      this.#client = undefined;
      await sleep(RETRY_MS, undefined, { signal }).catch(ignored("the session was stopped"));
    }
  }

  async #daemon(): Promise<DaemonClient> {
    const deadline = Date.now() + DAEMON_WAIT_MS;
    while (!this.#client && Date.now() < deadline) await sleep(DAEMON_POLL_MS);
    if (!this.#client) throw new Error("Orvane Code is starting. Try again in a moment.");
    return this.#client;
  }
}
