import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Observable } from "@/lib/observable/observable";

/** A bot's reasoning effort settings, as stored in its project. */
export interface BotEfforts {
  /** Effort level by model id. A model without an entry uses its default. */
  readonly efforts: Readonly<Record<string, string>>;
  readonly canWrite: boolean;
}

/** One bot's effort settings, with the requests that load and save them. */
interface Entry {
  /** The last value confirmed by the backend; used for rollback. */
  confirmed?: BotEfforts;
  load?: Promise<void>;
  /** Counts all changes, to detect stale responses. `pendingWrites` counts those not yet saved. */
  version: number;
  /** The version of each model's last change, by model id. */
  readonly modelVersions: Map<string, number>;
  pendingWrites: number;
  lastWrite: Promise<unknown>;
}

const effortsSchema = z.record(z.string(), z.string()).catch({});
const loadedSchema = z.object({ efforts: effortsSchema, canWrite: z.boolean().catch(false) });
const savedSchema = z.object({ efforts: effortsSchema, canWrite: z.boolean().catch(true) });

/** Keyed by bot id, like `shown`. */
const entries = new Map<string, Entry>();
/** The efforts that the app shows. Changes apply at once, and are then replaced by the backend's response. */
const shown = new Observable<Readonly<Record<string, BotEfforts>>>({});

export function readEfforts(botId: string): BotEfforts | undefined {
  return shown.get()[botId];
}

/** Calls the listener when any bot's efforts change. Returns the unsubscribe function. */
export const subscribeEfforts = shown.subscribe;

/** Reloads a bot's efforts from the backend. On failure the cached value stays. */
export function loadEfforts(botId: string): Promise<void> {
  const entry = entryOf(botId);
  const { version } = entry;
  entry.load ??= fetchLocalApi(pathOf(botId))
    .then((response) => {
      if (entry.version === version && entry.pendingWrites === 0) applyConfirmed(botId, loadedSchema.parse(response));
    })
    .catch(ignored("it is loaded again when the window gets the focus"))
    .finally(() => {
      entry.load = undefined;
    });
  return entry.load;
}

/**
 * Sets one model's effort; null restores the model's default. Of several quick changes to one model, only the last
 * is sent. On failure it rolls back to the backend's value and rethrows.
 */
export async function saveReasoningEffort(botId: string, model: string, effort: string | null): Promise<void> {
  const entry = entryOf(botId);
  const writeVersion = entry.version + 1;
  entry.version = writeVersion;
  entry.modelVersions.set(model, writeVersion);
  const isReplaced = () => entry.modelVersions.get(model) !== writeVersion;
  entry.pendingWrites += 1;
  const { efforts = {}, canWrite = true } = readEfforts(botId) ?? {};
  const { [model]: _, ...others } = efforts;
  shown.change({ [botId]: { efforts: effort ? { ...others, [model]: effort } : others, canWrite } });

  const earlier = entry.lastWrite;
  const sendIfLatest = async () => {
    await earlier.catch(ignored("its own caller reports it"));
    if (isReplaced()) return;
    try {
      const response = await fetchLocalApi(pathOf(botId), { method: "PUT", json: { model, effort } });
      if (entry.version === writeVersion) applyConfirmed(botId, savedSchema.parse(response));
    } catch (error) {
      if (isReplaced()) return;
      const response = await fetchLocalApi(pathOf(botId)).catch(ignored("the last known value shows", entry.confirmed));
      if (entry.version === writeVersion) applyConfirmed(botId, loadedSchema.parse(response ?? {}));
      throw error;
    }
  };
  entry.lastWrite = sendIfLatest().finally(() => {
    entry.pendingWrites -= 1;
  });
  await entry.lastWrite;
}

function entryOf(botId: string): Entry {
  const entry = entries.get(botId) ?? newEntry();
  entries.set(botId, entry);
  return entry;
}

function newEntry(): Entry {
  return { version: 0, modelVersions: new Map(), pendingWrites: 0, lastWrite: Promise.resolve() };
}

function applyConfirmed(botId: string, confirmed: BotEfforts): void {
  entryOf(botId).confirmed = confirmed;
  shown.change({ [botId]: confirmed });
}

function pathOf(botId: string): string {
  return `/api/bots/${encodeURIComponent(botId)}/effort`;
}
