import { reasonOf } from "@shared/errors/reason";
import { DaemonClient } from "../../client/daemon-client";
import { host } from "./host";
import { updateOverview } from "./overview";
import { NOT_CONNECTED, navigate, pageState, requireDaemon, updatePageState } from "./store";

const FIRST_RETRY_MS = 300;
const LONGEST_RETRY_MS = 10_000;

let isQuitting = false;
const connectListeners = new Set<() => void>();

/** Keeps the page connected to the daemon, which the shell restarts if it has died. */
export async function connectDaemon(): Promise<void> {
  host.on("havrel:event:quitting", () => {
    isQuitting = true;
  });
  for (let delay = FIRST_RETRY_MS; !isQuitting; delay = Math.min(delay * 2, LONGEST_RETRY_MS)) {
    try {
      await runConnection();
      delay = FIRST_RETRY_MS;
      updatePageState({ client: undefined, connectionError: "The connection to the daemon was lost." });
    } catch (error) {
      updatePageState({ client: undefined, connectionError: reasonOf(error) });
    }
    await new Promise((resolve) => setTimeout(resolve, delay));
  }
}

export function onConnect(listener: () => void): () => void {
  connectListeners.add(listener);
  return () => connectListeners.delete(listener);
}

/** Opens a folder as a project, as soon as the daemon is connected. */
export async function openProject(folder: string): Promise<void> {
  if (!pageState().client) await new Promise<void>((resolve) => connectListeners.add(resolve));
  const { workspace } = await requireDaemon().openProject(folder);
  navigate({ screen: "project", workspaceId: workspace.id });
}

export async function chooseProject(): Promise<void> {
  const folder = await host.invoke<string | null>("havrel:dialog:chooseFolder");
  if (folder) await openProject(folder);
}

/** Connects to the daemon. Resolves when the connection has closed. */
async function runConnection(): Promise<void> {
  const target = await host.invoke<{ url: string; credential: string | null }>("havrel:invoke", "connect_daemon");
  let onClose = () => {};
  const closed = new Promise<void>((resolve) => {
    onClose = resolve;
  });
  const client = new DaemonClient({
    ...target,
    webSocketFactory: (url, protocols) => new WebSocket(url, protocols),
    onOverview: (overview) => updateOverview(overview, client),
    onClose,
  });
  await client.connect();
  const { entries: engines } = await client.getProvidersSnapshot();
  updatePageState({
    client,
    engines,
    serverId: client.getLastServerInfoMessage()?.serverId ?? "local",
    connectionError: undefined,
    failures: pageState().failures.filter(({ reason }) => reason !== NOT_CONNECTED),
  });
  for (const listener of connectListeners) listener();
  await closed;
}
