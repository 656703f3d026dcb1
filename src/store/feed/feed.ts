import { readLastConversation, resumeQuery } from "@/lib/conversation/last-conversation";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Configuration } from "@/lib/records/config";
import type { EngineInstance } from "@/lib/records/instance";
import type { ActionOf } from "../actions";
import { MESSAGE_PAGE_SIZE } from "../effects/request";
import { type FrameAccess, type ToldFrame, takeFrame } from "./frames";
import { createKeptLoad } from "./kept-load";
import { readPageStream } from "./page-stream";

/** The first load normally starts on the stream's "hello" frame; this timeout is the fallback. */
const FIRST_LOAD_MS = 1000;

/**
 * Loads the store's data and keeps it current from the event stream. Frames are buffered until the bots have loaded,
 * then applied in order; the other loads do not block them.
 */
export function startFeed(store: FrameAccess): () => void {
  const instances = createKeptLoad(
    "instances",
    () => fetchLocalApi<{ instances: readonly EngineInstance[] }>("/api/instances"),
    (answer) => store.apply({ type: "instances", instances: answer.instances }),
  );
  const config = createKeptLoad(
    "config",
    () => fetchLocalApi<Configuration>("/api/config"),
    (answer) => store.apply({ type: "configStatus", config: answer }),
  );
  const parts = [instances, config];

  let waiting: ToldFrame[] | undefined = [];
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
      for (const part of parts) part.refresh();
      isLoaded = await botsLoaded;
    } while (isWantedAgain && !isStopped);
    loading = undefined;
    if (!isLoaded || isStopped) return false;
    const frames = waiting ?? [];
    waiting = undefined;
    for (const frame of frames) take(frame);
    return true;
  }

  async function loadBots(): Promise<boolean> {
    const last = readLastConversation();
    const { selectedId } = store.state();
    const query = resumeQuery(selectedId ? { id: selectedId } : last);
    try {
      const answer = await fetchLocalApi<BotsAnswer>(`/api/bots?messages=${MESSAGE_PAGE_SIZE}${query}`);
      if (isStopped) return false;
      const { bots, groups = [], sections = [], computerControl = {}, botQueuedMessages } = answer;
      store.apply({ type: "hydrate", bots, groups, sections, computerControl, botQueuedMessages, resumeId: last?.id });
      return true;
    } catch (problem) {
      console.warn("snapshot: bots refresh failed; retrying", problem);
      return false;
    }
  }

  function take(frame: ToldFrame): void {
    if (frame.kind === "config") {
      config.changed();
      instances.changed();
      instances.refresh();
    }
    takeFrame(frame, store);
  }

  const firstLoad = setTimeout(loadAll, FIRST_LOAD_MS);
  const stopReading = readPageStream({
    onFrame(frame) {
      if (waiting) waiting.push(frame);
      else take(frame);
    },
    onMissedFrames() {
      clearTimeout(firstLoad);
      waiting = [];
      return loadAll();
    },
    onOpen: () => store.apply({ type: "connected", value: true }),
    onBroken: () => store.apply({ type: "connected", value: false }),
  });

  return () => {
    isStopped = true;
    clearTimeout(firstLoad);
    stopReading();
    for (const part of parts) part.stop();
  };
}

type BotsAnswer = Partial<Omit<ActionOf<"hydrate">, "type" | "resumeId">> & Pick<ActionOf<"hydrate">, "bots">;
