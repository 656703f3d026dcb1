import type { DesignVersion } from "@shared/bridge/design";
import { arrayOrEmpty, isFiniteNumber, optionOrUndefined } from "@shared/design/values";
import { isRecord } from "@shared/values/is-record";

/** The content of `version.json`. */
export interface VersionRecord extends DesignVersion {
  readonly format: 1;
  /** The hash of the version's files. */
  readonly hash: string;
}

const VERSION_KINDS = ["auto", "agent", "named", "restore"] as const;
const MAX_NAME = 80;

/** Returns undefined unless the text is a JSON object. */
export function parseVersionRecord(id: string, text: string): VersionRecord | undefined {
  let raw: unknown;
  try {
    raw = JSON.parse(text);
  } catch {
    return undefined;
  }
  if (!isRecord(raw)) return undefined;
  const changes = isRecord(raw.changes) ? raw.changes : {};
  return {
    format: 1,
    id,
    at: numberOr0(raw.at),
    kind: readVersionKind(raw.kind),
    name: cleanVersionName(raw.name),
    hash: typeof raw.hash === "string" ? raw.hash : "",
    bytes: numberOr0(raw.bytes),
    boards: numberOr0(raw.boards),
    changes: {
      first: changes.first === true,
      added: onlyStrings(changes.added),
      edited: onlyStrings(changes.edited),
      removed: onlyStrings(changes.removed),
      tokens: changes.tokens === true,
      pages: changes.pages === true,
    },
  };
}

export function readVersionKind(value: unknown): DesignVersion["kind"] {
  return optionOrUndefined(VERSION_KINDS, value) ?? "auto";
}

/** Converts a name to a single line; null if it is empty. */
export function cleanVersionName(value: unknown): string | null {
  if (typeof value !== "string") return null;
  // biome-ignore lint/suspicious/noControlCharactersInRegex: names may hold pasted control characters
  const name = value.replace(/[\s\x00-\x1f\x7f]+/g, " ").trim();
  return name.slice(0, MAX_NAME).trim() || null;
}

interface HistoryLimits {
  readonly maxVersions: number;
  readonly maxBytes: number;
}

/**
 * Returns the ids of the versions to delete, oldest first. Named versions and those saved before a restore are deleted
 * last. The latest version is never deleted.
 */
export function versionsToPrune(
  versions: readonly VersionRecord[],
  { maxVersions, maxBytes }: HistoryLimits,
): string[] {
  const left = [...versions];
  const removed: string[] = [];
  let bytes = versions.reduce((sum, version) => sum + version.bytes, 0);
  while (left.length > 1 && (left.length > maxVersions || bytes > maxBytes)) {
    const index = left.findIndex(({ kind }, at) => at < left.length - 1 && kind !== "named" && kind !== "restore");
    const [version] = left.splice(Math.max(0, index), 1);
    if (!version) break;
    bytes -= version.bytes;
    removed.push(version.id);
  }
  return removed;
}

function onlyStrings(value: unknown): string[] {
  return arrayOrEmpty(value).filter((text) => typeof text === "string");
}

function numberOr0(value: unknown): number {
  return isFiniteNumber(value) ? value : 0;
}
