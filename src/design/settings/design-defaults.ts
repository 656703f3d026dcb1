import { optionOrUndefined } from "@shared/design/values";
import { isRecord } from "@shared/values/is-record";
import { readStored, writeStored } from "@/lib/storage/stored";

const APPEARANCES = ["orvane", "code", "light", "dark"] as const;

/** The appearance of design mode. "orvane" follows the app, and "code" follows code mode. */
export type DesignAppearance = (typeof APPEARANCES)[number];

/** The user's settings for design mode: its appearance, and the defaults for new chats. */
export interface DesignDefaults {
  /** The id of the default engine; null for the first available one. */
  readonly engine: string | null;
  /** The id of the model; null for the engine's default. The same applies to `thinking`. */
  readonly model: string | null;
  readonly thinking: string | null;
  /** Whether the agent works without asking for permission. */
  readonly auto: boolean;
  readonly appearance: DesignAppearance;
}

const STORAGE_KEY = "orvane.design.defaults.v1";
const CHANGE_EVENT = "orvane-design-defaults";
const DEFAULTS: DesignDefaults = { engine: null, model: null, thinking: null, auto: false, appearance: "orvane" };

export function readDesignDefaults(): DesignDefaults {
  return readStored(STORAGE_KEY, toDefaults, DEFAULTS);
}

/** Merges fields into the stored settings. Subscribed views are updated even if the settings cannot be stored. */
export function saveDesignDefaults(fields: Partial<DesignDefaults>): DesignDefaults {
  const defaults = { ...readDesignDefaults(), ...fields };
  writeStored(STORAGE_KEY, defaults);
  window.dispatchEvent(new CustomEvent(CHANGE_EVENT, { detail: defaults }));
  return defaults;
}

export function subscribeToDesignDefaults(listener: (defaults: DesignDefaults) => void): () => void {
  const handleChange = (event: Event) => {
    listener((event instanceof CustomEvent && toDefaults(event.detail)) || readDesignDefaults());
  };
  window.addEventListener(CHANGE_EVENT, handleChange);
  return () => window.removeEventListener(CHANGE_EVENT, handleChange);
}

function toDefaults(value: unknown): DesignDefaults | undefined {
  if (!isRecord(value)) return undefined;
  const textOrNull = (field: unknown) => (typeof field === "string" && field) || null;
  return {
    engine: textOrNull(value.engine),
    model: textOrNull(value.model),
    thinking: textOrNull(value.thinking),
    auto: value.auto === true,
    appearance: optionOrUndefined(APPEARANCES, value.appearance) ?? DEFAULTS.appearance,
  };
}
