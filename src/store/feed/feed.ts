import { isRemoteClient } from "@/lib/bridge/bridge";
import { readLastConversation, resumeQuery } from "@/lib/conversation/last-conversation";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Configuration } from "@/lib/records/config";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { ActionOf } from "../actions";
import type { StoreAccess } from "../effects/effect";
import { MESSAGE_PAGE_SIZE } from "../effects/request";
import { type DataFrame, handleFrame } from "./frames";
import { streamPageEvents } from "./page-stream";
import { createRetryingLoad } from "./retrying-load";

/** The first load normally starts on the stream's "hello" frame; this timeout is the fallback. */
const STREAM_FIRST_LOAD_MS = 1000;

/**
 * Loads the store's data and keeps it current from the event stream. Frames are buffered until the bots have loaded,
 * then applied in order; the other loads do not block them.
 */
export function startStoreSync(store: StoreAccess): StoreSync {
  const instances = createRetryingLoad(
    "instances",
    () => fetchLocalApi<{ instances: readonly EngineInstance[] }>("/api/instances"),
    (response) => store.applyAction({ type: "instances", instances: response.instances }),
  );
  const config = createRetryingLoad(
    "config",
    () => fetchLocalApi<Configuration>("/api/config"),
    (response) => store.applyAction({ type: "configStatus", config: response }),
  );
  const routines = createRetryingLoad(
    "routines",
    () => fetchLocalApi<Omit<ActionOf<"routinesHydrated">, "type">>("/api/routines"),
    (response) => store.applyAction({ type: "routinesHydrated", routines: response.routines, runs: response.runs }),
    () => store.applyAction({ type: "routinesLoadFailed" }),
  );
  const webhooks = createRetryingLoad(
    "webhooks",
    () => fetchLocalApi<WebhooksResponse>("/api/webhooks"),
    (response) => store.applyAction({ type: "webhooksHydrated", ...response, attempts: response.attempts ?? [] }),
  );
  // Webhooks are not available for a workspace on another computer.
  const isRemote = isRemoteClient();
  const loads = [instances, config, routines, ...(isRemote ? [] : [webhooks])];

  let waiting: DataFrame[] | undefined = [];
  let loading: Promise<boolean> | undefined;
  let isWantedAgain = false;
  let isStopped = false;

  function loadAll(): Promise<boolean> {
    if (loading) isWantedAgain = true;
    waiting ??= [];
    loading ??= loadUntilCurrent();
    return loading;
  }

  async function loadUntilCurrent(): Promise<boolean> {
    let isLoaded = false;
    do {
      isWantedAgain = false;
      // Start the bots first, so that the other loads can share the backend's platform request.
      const botsLoaded = loadBots();
      for (const load of loads) void load.refresh();
      isLoaded = await botsLoaded;
    } while (isWantedAgain && !isStopped);
    loading = undefined;
    if (!isLoaded || isStopped) return false;
    const frames = waiting ?? [];
    waiting = undefined;
    for (const frame of frames) handleDataFrame(frame);
    return true;
  }

  async function loadBots(): Promise<boolean> {
    const last = readLastConversation();
    const { selectedId } = store.state();
    const query = resumeQuery(selectedId ? { id: selectedId } : last);
    try {
      const response = await fetchLocalApi<BotsResponse>(`/api/bots?messages=${MESSAGE_PAGE_SIZE}${query}`);
      if (isStopped) return false;
      const { bots, groups = [], sections = [], computerControl = {}, botQueuedMessages } = response;
      store.applyAction({
        type: "hydrate",
        bots,
        groups,
        sections,
        computerControl,
        botQueuedMessages,
        resumeId: last?.id,
      });
      return true;
    } catch (error) {
      console.warn("snapshot: bots refresh failed; retrying", error);
      return false;
    }
  }

  function handleDataFrame(frame: DataFrame): void {
    if (frame.kind === "config") {
      config.markStale();
      instances.markStale();
      void instances.refresh();
    }
    if (frame.kind.startsWith("routine")) routines.markStale();
    if (frame.kind.startsWith("webhook")) webhooks.markStale();
    handleFrame(frame, store);
  }

  const firstLoad = setTimeout(loadAll, STREAM_FIRST_LOAD_MS);
  const stopReading = streamPageEvents({
    onFrame(frame) {
      if (waiting) waiting.push(frame);
      else handleDataFrame(frame);
    },
    onMissedFrames() {
      clearTimeout(firstLoad);
      waiting = [];
      return loadAll();
    },
    onOpen: () => store.applyAction({ type: "connected", value: true }),
    onBroken: () => store.applyAction({ type: "connected", value: false }),
  });

  return {
    refreshInstances: instances.refresh,
    instancesChanged: instances.markStale,
    refreshRoutines() {
      void routines.refresh();
      if (!isRemote) void webhooks.refresh();
    },
    stop() {
      isStopped = true;
      clearTimeout(firstLoad);
      stopReading();
      for (const load of loads) load.stop();
    },
  };
}

export interface StoreSync {
  /** Loads the engines again. Resolves after the first try, with its error if it failed. */
  refreshInstances(): Promise<unknown>;
  /** Call it after an engine change that no event frame reports. */
  instancesChanged(): void;
  /** Loads routines and webhooks again. */
  refreshRoutines(): void;
  stop(): void;
}

type WebhooksResponse = Pick<ActionOf<"webhooksHydrated">, "webhooks" | "ingress"> &
  Partial<Pick<ActionOf<"webhooksHydrated">, "attempts">>;
type BotsResponse = Partial<Omit<ActionOf<"hydrate">, "type" | "resumeId">> & Pick<ActionOf<"hydrate">, "bots">;
