import { ignored } from "@shared/errors/ignored";
import type { AgentChat } from "./agent-chat";

const RETRY_MS = 5_000;
const MAX_REQUESTS = 24;

/**
 * Loads the engines now and whenever the window gets the focus, and tries again while there are none. Returns the
 * function that stops this.
 */
export function keepEnginesCurrent(chat: AgentChat): () => void {
  let requests = 0;
  let timer: number | undefined;
  let isStopped = false;

  async function loadEngines(): Promise<void> {
    requests += 1;
    await refreshEngines(chat);
    window.clearTimeout(timer);
    const isEmpty = (chat.agent.get().engines ?? []).length === 0;
    if (isEmpty && requests < MAX_REQUESTS && !isStopped) timer = window.setTimeout(loadEngines, RETRY_MS);
  }
  function reloadEngines(): void {
    requests = 0;
    void loadEngines();
  }
  reloadEngines();
  window.addEventListener("focus", reloadEngines);
  return () => {
    isStopped = true;
    window.clearTimeout(timer);
    window.removeEventListener("focus", reloadEngines);
  };
}

/** Loads the engines. An empty response does not replace known engines, because they may only be restarting. */
export async function refreshEngines({ agent, bridge, folder }: AgentChat): Promise<void> {
  const engines = (await bridge.agents?.(folder).catch(ignored("they are requested again later", []))) ?? [];
  if (engines.length > 0 || agent.get().engines === null) agent.set({ engines });
}
