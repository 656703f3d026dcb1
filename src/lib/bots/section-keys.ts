import { translate } from "@/lib/language/translate";
import type { StoredReader } from "@/lib/storage/stored";
import { createStoredValue, parseStrings, useStoredValue } from "@/lib/storage/stored-value";

/** Identifies a sidebar section. A team's key contains its name. */
export type SectionKey = "builtin:pinned" | "builtin:channels" | "builtin:bot-chats" | "builtin:bots" | TeamKey;

type TeamKey = `section:${string}`;

export function sectionKey(name: string): TeamKey {
  return `section:${name}`;
}

export function sectionFallbackLabel(key: SectionKey): string {
  switch (key) {
    case "builtin:pinned":
      return translate("sidebar.section.pinned");
    case "builtin:channels":
      return translate("sidebar.section.channels");
    case "builtin:bot-chats":
      return translate("sidebar.section.botChats");
    case "builtin:bots":
      return translate("sidebar.section.bots");
    default:
      return key.slice(sectionKey("").length);
  }
}

const MAX_KEY_LENGTH = 240;
const MAX_KEYS = 100;

/** Storage keys for the collapsed sections and the section order on this device. */
export const COLLAPSED_SECTIONS = "opennibbbot.sidebarCollapsedSections.v1";
export const SECTION_ORDER = "opennibbbot.sidebarSectionOrder.v1";

type StorageKey = typeof COLLAPSED_SECTIONS | typeof SECTION_ORDER;

/** Reads a stored list of section keys. Rejects the whole list if any entry is invalid. */
const keyList: StoredReader<readonly string[]> = (value) =>
  Array.isArray(value) && value.every(isSectionKeyText) ? [...new Set(value)].slice(0, MAX_KEYS) : undefined;

function isSectionKeyText(value: unknown): value is string {
  return typeof value === "string" && value.length >= 1 && value.length <= MAX_KEY_LENGTH;
}

const STORED = {
  [COLLAPSED_SECTIONS]: createStoredValue(COLLAPSED_SECTIONS, keyList, []),
  [SECTION_ORDER]: createStoredValue(SECTION_ORDER, keyList, []),
};

export function readSectionKeys(storageKey: StorageKey): readonly string[] {
  return STORED[storageKey].read();
}

export function useSectionKeys(storageKey: StorageKey): readonly string[] {
  return useStoredValue(STORED[storageKey]);
}

export function saveSectionKeys(storageKey: StorageKey, keys: readonly string[]): void {
  STORED[storageKey].set([...new Set(keys.filter(isSectionKeyText))].slice(0, MAX_KEYS));
}

/** The names of the teams that are collapsed on the phone's home screen. */
export const collapsedPhoneTeams = createStoredValue("orvane.phone.collapsedTeams.v1", parseStrings, []);

/**
 * Copies a team's position and collapsed state to its new name. Call it before renaming the team, so that its section
 * does not jump for a moment.
 */
export function copySectionStateToNewName(team: string, name: string): void {
  const copyKey = (from: string, to: string) => (key: string) => (key === from ? [from, to] : key === to ? [] : key);
  for (const storageKey of [COLLAPSED_SECTIONS, SECTION_ORDER] as const) {
    saveSectionKeys(storageKey, readSectionKeys(storageKey).flatMap(copyKey(sectionKey(team), sectionKey(name))));
  }
  collapsedPhoneTeams.set(collapsedPhoneTeams.read().flatMap(copyKey(team, name)));
}
