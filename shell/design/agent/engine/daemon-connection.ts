import type { DaemonClient, DaemonClientOptions, DaemonControl } from "@shared/code/daemon-client";
import type { ModuleLoader } from "../../../code/modules";

const READY_TIMEOUT_MS = 45_000;
const CONNECT_TIMEOUT_MS = 15_000;

/** Starts the code application's daemon if necessary, and resolves to the loader of that application's modules. */
export type StartDaemon = () => Promise<{ readonly require: ModuleLoader }>;

/**
 * Returns a function that resolves to the daemon's shared client. After a lost connection, its next call reconnects.
 */
export function createDaemonConnection(startDaemon: StartDaemon): () => Promise<DaemonClient> {
  let connection: Promise<DaemonClient> | undefined;

  async function connect(forget: () => void): Promise<DaemonClient> {
    const { require: load } = await startDaemon();
    const control: DaemonControl = load("@dezarodiv/server/daemon-control");
    const { DaemonClient }: { DaemonClient: new (options: DaemonClientOptions) => DaemonClient } = load(
      "@dezarodiv/client/internal/daemon-client",
    );
    const { WebSocket }: { WebSocket: typeof globalThis.WebSocket } = load("ws");
    const home = control.resolveHavrelHome();
    const listen = (await control.waitForDaemonReady(home, { timeoutMs: READY_TIMEOUT_MS })).trim();
    const client = new DaemonClient({
      url: `ws://${listen}/ws`,
      credential: await control.readLocalCredentialForTarget(home, listen),
      connectTimeoutMs: CONNECT_TIMEOUT_MS,
      webSocketFactory: (url, protocols) => new WebSocket(url, protocols),
      onClose: forget,
    });
    await client.connect();
    return client;
  }

  return () => {
    if (!connection) {
      const clearConnection = () => {
        if (connection === attempt) connection = undefined;
      };
      const attempt = connect(clearConnection);
      attempt.catch(clearConnection);
      connection = attempt;
    }
    return connection;
  };
}
