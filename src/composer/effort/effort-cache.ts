import { z } from "zod";
import { fetchLocalApi } from "@/lib/local-api/local-api";

/** How long a bot's models think, as its project keeps it. */
export interface BotEfforts {
  /** By model id; a model without one follows its own default. */
  readonly efforts: Readonly<Record<string, string>>;
  readonly canWrite: boolean;
}

/** What the person chooses is shown at once, and gives way to what the backend says after it. */
interface Entry {
  shown?: BotEfforts;
  /** As the backend last had it. */
  told?: BotEfforts;
  load?: Promise<void>;
  /** How many choices were made, and how many of them are not settled yet. */
  chosen: number;
  unsettled: number;
  lastWrite: Promise<unknown>;
}

const effortsSchema = z.record(z.string(), z.string()).catch({});
const loadedSchema = z.object({ efforts: effortsSchema, canWrite: z.boolean().catch(false) });
const savedSchema = z.object({ efforts: effortsSchema, canWrite: z.boolean().catch(true) });

/** By bot id. */
const entries = new Map<string, Entry>();
const listeners = new Set<() => void>();

export function readEfforts(botId: string): BotEfforts | undefined {
  return entries.get(botId)?.shown;
}

/** Calls back at each change of any bot, until the answer is called. */
export function subscribeEfforts(changed: () => void): () => void {
  listeners.add(changed);
  return () => {
    listeners.delete(changed);
  };
}

/** Asks the backend again. Without an answer, what is known stays. */
export function loadEfforts(botId: string): Promise<void> {
  const entry = entryOf(botId);
  const { chosen } = entry;
  entry.load ??= fetchLocalApi(pathOf(botId))
    .then((answer) => {
      if (entry.chosen === chosen && entry.unsettled === 0) take(entry, loadedSchema.parse(answer));
    })
    .catch(() => {})
    .finally(() => {
      entry.load = undefined;
    });
  return entry.load;
}

/**
 * Sets the effort of one model, or has it follow the model's default. Of quick choices only the last is sent on. Fails
 * with the reason, once the backend's own state is shown again.
 */
export async function saveReasoningEffort(botId: string, model: string, effort: string | null): Promise<void> {
  const entry = entryOf(botId);
  const choice = entry.chosen + 1;
  entry.chosen = choice;
  entry.unsettled += 1;
  const { efforts = {}, canWrite = true } = entry.shown ?? {};
  const { [model]: _, ...others } = efforts;
  show(entry, { efforts: effort ? { ...others, [model]: effort } : others, canWrite });

  const earlier = entry.lastWrite;
  const write = async () => {
    await earlier.catch(() => {});
    if (entry.chosen !== choice) return;
    try {
      const answer = await fetchLocalApi(pathOf(botId), { method: "PUT", json: { model, effort } });
      if (entry.chosen === choice) take(entry, savedSchema.parse(answer));
    } catch (problem) {
      if (entry.chosen !== choice) return;
      const answer = await fetchLocalApi(pathOf(botId)).catch(() => entry.told);
      if (entry.chosen === choice) take(entry, loadedSchema.parse(answer ?? {}));
      throw problem;
    }
  };
  entry.lastWrite = write().finally(() => {
    entry.unsettled -= 1;
  });
  await entry.lastWrite;
}

function entryOf(botId: string): Entry {
  const entry = entries.get(botId) ?? { chosen: 0, unsettled: 0, lastWrite: Promise.resolve() };
  entries.set(botId, entry);
  return entry;
}

function take(entry: Entry, told: BotEfforts): void {
  entry.told = told;
  show(entry, told);
}

function show(entry: Entry, efforts: BotEfforts): void {
  entry.shown = efforts;
  for (const changed of listeners) changed();
}

function pathOf(botId: string): string {
  return `/api/bots/${encodeURIComponent(botId)}/effort`;
}
