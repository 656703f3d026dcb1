import { optionOrUndefined } from "@shared/design/values";
import { isRecord } from "@shared/values/is-record";
import { readStored, writeStored } from "@/lib/storage/stored";

const APPEARANCES = ["orvane", "code", "light", "dark"] as const;

/** "orvane" follows the app, "code" follows code mode. */
export type DesignAppearance = (typeof APPEARANCES)[number];

/** The user's own settings of design mode: its look, and what a new chat starts with. */
export interface DesignDefaults {
  /** Null for the first engine on offer, and for the default model and thinking level. */
  readonly engine: string | null;
  readonly model: string | null;
  readonly thinking: string | null;
  /** Whether the agent works without asking first. */
  readonly auto: boolean;
  readonly appearance: DesignAppearance;
}

const STORAGE_KEY = "orvane.design.defaults.v1";
const CHANGE_EVENT = "orvane-design-defaults";
const DEFAULTS: DesignDefaults = { engine: null, model: null, thinking: null, auto: false, appearance: "orvane" };

export function readDesignDefaults(): DesignDefaults {
  return readStored(STORAGE_KEY, toDefaults, DEFAULTS);
}

/** Merges the fields into the stored record. Views follow it even if it cannot be stored. */
export function saveDesignDefaults(fields: Partial<DesignDefaults>): DesignDefaults {
  const defaults = { ...readDesignDefaults(), ...fields };
  writeStored(STORAGE_KEY, defaults);
  window.dispatchEvent(new CustomEvent(CHANGE_EVENT, { detail: defaults }));
  return defaults;
}

export function onDesignDefaults(listener: (defaults: DesignDefaults) => void): () => void {
  const handleChange = (event: Event) => {
    listener((event instanceof CustomEvent && toDefaults(event.detail)) || readDesignDefaults());
  };
  window.addEventListener(CHANGE_EVENT, handleChange);
  return () => window.removeEventListener(CHANGE_EVENT, handleChange);
}

function toDefaults(value: unknown): DesignDefaults | undefined {
  if (!isRecord(value)) return undefined;
  const text = (field: unknown) => (typeof field === "string" && field) || null;
  return {
    engine: text(value.engine),
    model: text(value.model),
    thinking: text(value.thinking),
    auto: value.auto === true,
    appearance: optionOrUndefined(APPEARANCES, value.appearance) ?? DEFAULTS.appearance,
  };
}
