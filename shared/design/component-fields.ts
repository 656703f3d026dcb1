import { isRecord } from "../values/is-record";
import { COMPONENT_REF } from "./ids";
import { MAX_PROPS, MAX_TEXT } from "./limits";
import { normalizeStyle, safeImageSource } from "./style";
import type { DesignComponentProperty, DesignNode, DesignOverride, DesignProps } from "./types";
import {
  arrayOrEmpty,
  matchingText,
  omitUndefined,
  optionOrUndefined,
  type RawRecord,
  truncated,
  undefinedIfEmpty,
} from "./values";

/** Matches a valid name of a component's property or variant axis. */
const PROP_NAME = /^[^<>{}"\n]{1,40}$/;

const OVERRIDE_KEY = /^[a-z0-9-]{1,120}$/;
const MAX_OVERRIDES = 500;
export const MAX_PREFERRED = 40;
const MAX_LAYER_NAME = 120;
export const MAX_VARIANT_VALUE = 60;
const MAX_PROP_VALUE = 2000;

type NormalizeTree = (raw: unknown) => DesignNode | undefined;

export function normalizeVariant(raw: unknown): DesignNode["variant"] {
  return propMap(raw, (value) => nonBlankText(value, MAX_VARIANT_VALUE));
}

export function normalizeProps(raw: unknown): DesignProps | undefined {
  return propMap(raw, (value) => (typeof value === "boolean" ? value : nonBlankText(value, MAX_PROP_VALUE)));
}

export function normalizeProperties(raw: unknown): DesignNode["properties"] {
  const byName = new Map<string, DesignComponentProperty>();
  for (const item of arrayOrEmpty(raw).slice(0, MAX_PROPS).filter(isRecord)) {
    const name = matchingText(PROP_NAME, item.name);
    const type = optionOrUndefined(["boolean", "text", "instance"] as const, item.type);
    const layer = nonBlankText(item.layer, MAX_LAYER_NAME);
    if (!name || !type || !layer || byName.has(name)) continue;
    const preferred = type === "instance" ? componentRefs(item.preferred) : undefined;
    byName.set(name, omitUndefined({ name, type, layer, preferred }));
  }
  return undefinedIfEmpty([...byName.values()]);
}

export function normalizeOverrides(raw: unknown, normalizeDetached: NormalizeTree): DesignNode["overrides"] {
  return normalizeMap(raw, MAX_OVERRIDES, OVERRIDE_KEY, (value) =>
    isRecord(value) ? undefinedIfEmpty(normalizeOverride(value, normalizeDetached)) : undefined,
  );
}

function normalizeOverride(raw: RawRecord, normalizeDetached: NormalizeTree): DesignOverride {
  return omitUndefined({
    text: truncated(raw.text, MAX_TEXT),
    hidden: typeof raw.hidden === "boolean" ? raw.hidden : undefined,
    src: safeImageSource(raw.src),
    style: undefinedIfEmpty(normalizeStyle(raw.style)),
    props: normalizeProps(raw.props),
    swap: matchingText(COMPONENT_REF, raw.swap),
    detach: raw.detach === true || undefined,
    detached: normalizeDetached(raw.detached),
  });
}

function componentRefs(raw: unknown): string[] | undefined {
  const refs = new Set(arrayOrEmpty(raw).flatMap((ref) => matchingText(COMPONENT_REF, ref) ?? []));
  return undefinedIfEmpty([...refs].slice(0, MAX_PREFERRED));
}

function propMap<Value>(raw: unknown, readValue: (value: unknown) => Value | undefined) {
  return normalizeMap(raw, MAX_PROPS, PROP_NAME, readValue);
}

/** Reads the first `maxEntries` entries of a record and drops the invalid ones. */
function normalizeMap<Value>(
  raw: unknown,
  maxEntries: number,
  keyPattern: RegExp,
  readValue: (value: unknown) => Value | undefined,
): Record<string, Value> | undefined {
  if (!isRecord(raw)) return undefined;
  const entries = Object.entries(raw)
    .slice(0, maxEntries)
    .flatMap(([key, rawValue]) => {
      const value = keyPattern.test(key) ? readValue(rawValue) : undefined;
      return value === undefined ? [] : [[key, value] as const];
    });
  return undefinedIfEmpty(Object.fromEntries(entries));
}

function nonBlankText(value: unknown, maxLength: number): string | undefined {
  return matchingText(/\S/, value)?.slice(0, maxLength);
}
